#include "benchmarks/gl_peer.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES2/gl2.h>
#include <GLES2/gl2ext.h>

#include <algorithm>
#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <utility>

namespace {

enum Attribute { kPosition, kColor, kTexCoord };

constexpr char kVertexShader[] = R"(
attribute vec4 position;
attribute vec4 color;
attribute vec2 texCoord;
uniform vec2 size;
varying vec4 shade;
varying vec2 place;
void main() {
    vec3 onScreen = vec3(position.xy / size * 2.0 - 1.0, position.z * 2.0 - 1.0);
    gl_Position = vec4(onScreen, 1.0) / position.w;
    shade = color;
    place = texCoord;
})";

constexpr char kShadedPixel[] = R"(
precision mediump float;
uniform sampler2D image;
varying vec4 shade;
varying vec2 place;
void main() {
    gl_FragColor = texture2D(image, place) * shade;
})";

constexpr char kPlainPixel[] = R"(
precision mediump float;
uniform sampler2D image;
varying vec2 place;
void main() {
    gl_FragColor = texture2D(image, place);
})";

void Require(bool met, const char* what) {
    if (!met) {
        std::fprintf(stderr, "The OpenGL peer lacks %s\n", what);
        std::exit(1);
    }
}

// Each display has a renderer of its own, which learns the number of threads when it starts. The platform without a
// screen gives the same display every time, so a second peer gets that of the software device.
EGLDisplay OpenDisplay(int threads) {
    setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
    if (threads == CGlPeer::kAllCores) {
        unsetenv("LP_NUM_THREADS");
    } else {
        setenv("LP_NUM_THREADS", std::to_string(threads).c_str(), 1);
    }
    const auto getDisplay =
        reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
    Require(getDisplay, "displays without a screen");
    static int displays = 0;
    EGLDisplay display = EGL_NO_DISPLAY;
    if (displays++ == 0) {
        display = getDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    } else {
        const auto queryDevices = reinterpret_cast<PFNEGLQUERYDEVICESEXTPROC>(eglGetProcAddress("eglQueryDevicesEXT"));
        EGLDeviceEXT devices[16];
        EGLint count = 0;
        Require(queryDevices && queryDevices(16, devices, &count) && count > 0, "a second display");
        display = getDisplay(EGL_PLATFORM_DEVICE_EXT, devices[count - 1], nullptr);  // the software one comes last
    }
    Require(eglInitialize(display, nullptr, nullptr), "a display");
    return display;
}

EGLContext OpenContext(EGLDisplay display) {
    const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES2_BIT, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    eglChooseConfig(display, wanted, &config, 1, &count);
    Require(count > 0, "a configuration");
    eglBindAPI(EGL_OPENGL_ES_API);
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 2, EGL_NONE};
    const EGLContext context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
    Require(context != EGL_NO_CONTEXT, "a context");
    return context;
}

void OpenFrame(int width, int height) {
    GLuint frame, buffers[2];
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glGenRenderbuffers(2, buffers);
    const struct {
        GLenum format, place;
    } parts[] = {{GL_RGB565, GL_COLOR_ATTACHMENT0}, {GL_DEPTH_COMPONENT24_OES, GL_DEPTH_ATTACHMENT}};
    for (int i = 0; i < 2; ++i) {
        glBindRenderbuffer(GL_RENDERBUFFER, buffers[i]);
        glRenderbufferStorage(GL_RENDERBUFFER, parts[i].format, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, parts[i].place, GL_RENDERBUFFER, buffers[i]);
    }
    Require(glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE, "5-6-5 pixels");
    glViewport(0, 0, width, height);
}

GLuint OpenProgram(int width, int height, const char* pixelShader) {
    const GLuint program = glCreateProgram();
    for (const auto& [kind, text] : {std::pair(GL_VERTEX_SHADER, kVertexShader), {GL_FRAGMENT_SHADER, pixelShader}}) {
        const GLuint shader = glCreateShader(kind);
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
    }
    glBindAttribLocation(program, kPosition, "position");
    glBindAttribLocation(program, kColor, "color");
    glBindAttribLocation(program, kTexCoord, "texCoord");
    glLinkProgram(program);
    GLint linked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    Require(linked, "a working shader");
    glUseProgram(program);
    glUniform2f(glGetUniformLocation(program, "size"), static_cast<float>(width), static_cast<float>(height));
    for (const int attribute : {kPosition, kColor, kTexCoord}) {
        glEnableVertexAttribArray(attribute);
    }
    return program;
}

}  // namespace

CGlPeer::CGlPeer(int w, int h, int threads)
    : width(w), height(h), display(OpenDisplay(threads)), context(OpenContext(display)) {
    MakeCurrent();
    OpenFrame(width, height);
    shadedProgram = OpenProgram(width, height, kShadedPixel);
    plainProgram = OpenProgram(width, height, kPlainPixel);
    glDepthFunc(GL_LEQUAL);
}

void CGlPeer::MakeCurrent() const {
    if (eglGetCurrentContext() != context) {
        Require(eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context), "a context");
    }
}

unsigned CGlPeer::AddTexture(int w, int h, const uint16_t* texels, bool linear) {
    MakeCurrent();
    GLuint texture;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 2);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, w, h, 0, GL_RGB, GL_UNSIGNED_SHORT_5_6_5, texels);
    const GLint filter = linear ? GL_LINEAR : GL_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return texture;
}

void CGlPeer::Clear() {
    MakeCurrent();
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void CGlPeer::Draw(unsigned texture, const std::vector<PeerVertex>& triangles, bool depthTest, bool shaded) {
    MakeCurrent();
    glUseProgram(shaded ? shadedProgram : plainProgram);
    const auto bind = [&](Attribute attribute, GLint count, GLenum type, size_t offset) {
        glVertexAttribPointer(attribute, count, type, type == GL_UNSIGNED_BYTE, sizeof(PeerVertex),
                              reinterpret_cast<const char*>(triangles.data()) + offset);
    };
    bind(kPosition, 4, GL_FLOAT, offsetof(PeerVertex, x));
    bind(kColor, 4, GL_UNSIGNED_BYTE, offsetof(PeerVertex, red));
    bind(kTexCoord, 2, GL_FLOAT, offsetof(PeerVertex, u));
    depthTest ? glEnable(GL_DEPTH_TEST) : glDisable(GL_DEPTH_TEST);
    glBindTexture(GL_TEXTURE_2D, texture);
    glDrawArrays(GL_TRIANGLES, 0, static_cast<GLsizei>(triangles.size()));
}

void CGlPeer::Finish() {
    MakeCurrent();
    glFinish();
}

std::vector<uint16_t> CGlPeer::Read() {
    MakeCurrent();
    // Rows are neither drawn nor read from the bottom up, as OpenGL counts them: no window shows the picture.
    std::vector<uint16_t> pixels(static_cast<size_t>(width) * height);
    glPixelStorei(GL_PACK_ALIGNMENT, 2);
    std::vector<uint8_t> bytes(pixels.size() * 4);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bytes.data());
    for (size_t i = 0; i < pixels.size(); ++i) {
        const uint8_t* rgba = &bytes[i * 4];
        pixels[i] = static_cast<uint16_t>((rgba[0] >> 3) << 11 | (rgba[1] >> 2) << 5 | rgba[2] >> 3);
    }
    return pixels;
}
