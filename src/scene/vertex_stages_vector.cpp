// Four positions or faces a step. A last, partial step computes its missing lanes from others and writes them too: the
// pipeline's buffers have room for whole steps.
#include <emmintrin.h>

#include <algorithm>
#include <bit>
#include <cstring>

#include "scene/vertex_stages.h"

namespace {

struct Vector4x3 {
    __m128 x, y, z;
};

// The same sums in the same order as the plain form, so that both round alike.
__m128 Dot(const Vector4x3& a, const Vector4x3& b) {
    return _mm_add_ps(_mm_add_ps(_mm_mul_ps(a.x, b.x), _mm_mul_ps(a.y, b.y)), _mm_mul_ps(a.z, b.z));
}

Vector4x3 operator-(const Vector4x3& a, const Vector4x3& b) {
    return {_mm_sub_ps(a.x, b.x), _mm_sub_ps(a.y, b.y), _mm_sub_ps(a.z, b.z)};
}

__m128 Difference(__m128 a, __m128 b, __m128 c, __m128 d) {
    return _mm_sub_ps(_mm_mul_ps(a, b), _mm_mul_ps(c, d));
}

Vector4x3 Cross(const Vector4x3& a, const Vector4x3& b) {
    return {Difference(a.y, b.z, a.z, b.y), Difference(a.z, b.x, a.x, b.z), Difference(a.x, b.y, a.y, b.x)};
}

Vector4x3 Broadcast(const CVector3& v) {
    return {_mm_set1_ps(v.x), _mm_set1_ps(v.y), _mm_set1_ps(v.z)};
}

Vector4x3 Load(const PositionGroup& group) {
    return {_mm_loadu_ps(group.x), _mm_loadu_ps(group.y), _mm_loadu_ps(group.z)};
}

// Four positions that lie one after another.
Vector4x3 Load(const CVector3* positions) {
    const float* p = &positions->x;
    const __m128 a = _mm_loadu_ps(p);      // x0 y0 z0 x1
    const __m128 b = _mm_loadu_ps(p + 4);  // y1 z1 x2 y2
    const __m128 c = _mm_loadu_ps(p + 8);  // z2 x3 y3 z3
    const __m128 xy23 = _mm_shuffle_ps(b, c, _MM_SHUFFLE(2, 1, 3, 2));
    const __m128 yz01 = _mm_shuffle_ps(a, b, _MM_SHUFFLE(1, 0, 2, 1));
    return {_mm_shuffle_ps(a, xy23, _MM_SHUFFLE(2, 0, 3, 0)), _mm_shuffle_ps(yz01, xy23, _MM_SHUFFLE(3, 1, 2, 0)),
            _mm_shuffle_ps(yz01, c, _MM_SHUFFLE(3, 0, 3, 1))};
}

Vector4x3 Load(const ViewVertex& v0, const ViewVertex& v1, const ViewVertex& v2, const ViewVertex& v3) {
    __m128 a = _mm_load_ps(&v0.x);
    __m128 b = _mm_load_ps(&v1.x);
    __m128 c = _mm_load_ps(&v2.x);
    __m128 d = _mm_load_ps(&v3.x);
    _MM_TRANSPOSE4_PS(a, b, c, d);
    return {a, b, c};
}

template <class Record>
void Store(Record* records, __m128 a, __m128 b, __m128 c, __m128 d) {
    _MM_TRANSPOSE4_PS(a, b, c, d);
    _mm_store_ps(&records[0].x, a);
    _mm_store_ps(&records[1].x, b);
    _mm_store_ps(&records[2].x, c);
    _mm_store_ps(&records[3].x, d);
}

class Transformer {
public:
    explicit Transformer(const RelativePlacement& toCamera) {
        for (int row = 0; row < 3; ++row) {
            const float* m = toCamera.matrix.m[row];
            rows[row] = Broadcast({m[0], m[1], m[2]});
        }
        offset = Broadcast(toCamera.offset);
    }
    Vector4x3 operator()(const Vector4x3& p) const {
        return {_mm_add_ps(Dot(rows[0], p), offset.x), _mm_add_ps(Dot(rows[1], p), offset.y),
                _mm_add_ps(Dot(rows[2], p), offset.z)};
    }

private:
    Vector4x3 rows[3];
    Vector4x3 offset;
};

class Classifier {
public:
    explicit Classifier(const CameraProjection& view)
        : nearZ(_mm_set1_ps(view.nearZ)),
          farZ(_mm_set1_ps(view.farZ)),
          left(_mm_set1_ps(view.slopeLeft)),
          top(_mm_set1_ps(view.slopeTop)),
          right(_mm_set1_ps(view.slopeRight)),
          bottom(_mm_set1_ps(view.slopeBottom)) {}

    // Four codes, a byte each.
    uint32_t operator()(const Vector4x3& p) const {
        const __m128i depth = Choose(_mm_cmplt_ps(p.z, nearZ), kClipNear, _mm_cmpgt_ps(p.z, farZ), kClipFar);
        const __m128i column = Choose(_mm_cmplt_ps(p.x, _mm_mul_ps(p.z, left)), kClipLeft,
                                      _mm_cmpgt_ps(p.x, _mm_mul_ps(p.z, right)), kClipRight);
        const __m128i row = Choose(_mm_cmplt_ps(p.y, _mm_mul_ps(p.z, top)), kClipTop,
                                   _mm_cmpgt_ps(p.y, _mm_mul_ps(p.z, bottom)), kClipBottom);
        const __m128i words = _mm_or_si128(_mm_or_si128(depth, column), row);
        const __m128i shorts = _mm_packs_epi32(words, words);
        return static_cast<uint32_t>(_mm_cvtsi128_si32(_mm_packus_epi16(shorts, shorts)));
    }

private:
    // The first code where its test holds, else the second where that holds.
    static __m128i Choose(__m128 first, int firstCode, __m128 second, int secondCode) {
        const __m128i a = _mm_castps_si128(first);
        const __m128i b = _mm_castps_si128(second);
        return _mm_or_si128(_mm_and_si128(a, _mm_set1_epi32(firstCode)),
                            _mm_andnot_si128(a, _mm_and_si128(b, _mm_set1_epi32(secondCode))));
    }

    __m128 nearZ, farZ, left, top, right, bottom;
};

class Projector {
public:
    explicit Projector(const CameraProjection& view)
        : cx(_mm_set1_ps(view.cx)),
          cy(_mm_set1_ps(view.cy)),
          fx(_mm_set1_ps(view.fx)),
          fy(_mm_set1_ps(view.fy)),
          depthA(_mm_set1_ps(view.depthA)),
          depthB(_mm_set1_ps(view.depthB)) {}

    void operator()(const Vector4x3& p, ScreenVertex* screenVerts) const {
        const __m128 w = _mm_div_ps(_mm_set1_ps(1.0f), p.z);
        Store(screenVerts, _mm_add_ps(cx, _mm_mul_ps(_mm_mul_ps(fx, p.x), w)),
              _mm_add_ps(cy, _mm_mul_ps(_mm_mul_ps(fy, p.y), w)), _mm_sub_ps(depthA, _mm_mul_ps(depthB, w)), w);
    }

private:
    __m128 cx, cy, fx, fy, depthA, depthB;
};

uint32_t LoadCodes(const uint8_t* codes) {
    uint32_t four;
    std::memcpy(&four, codes, sizeof(four));
    return four;
}

constexpr uint32_t FourTimes(uint8_t code) {
    return code * 0x01010101u;
}

// Gathers the codes of whole steps.
class Summary {
public:
    void Add(uint32_t codes, uint8_t* clipCodes) {
        std::memcpy(clipCodes, &codes, sizeof(codes));
        all &= codes;
        any |= codes;
    }
    CodeSummary Result() const {
        const uint32_t allHalf = all & all >> 16;
        const uint32_t anyHalf = any | any >> 16;
        return {static_cast<uint8_t>(allHalf & allHalf >> 8), static_cast<uint8_t>(anyHalf | anyHalf >> 8)};
    }

private:
    uint32_t all = 0xFFFFFFFF;
    uint32_t any = 0;
};

CodeSummary TransformVertices(const CameraProjection& view, const RelativePlacement& toCamera,
                              const CMeshInstance& mesh, ViewVertex* viewVerts, uint8_t* clipCodes) {
    const Transformer transform(toCamera);
    const Classifier classify(view);
    Summary summary;
    // The missing lanes of the last group repeat a position, so they leave the summary as it is.
    for (uint32_t i = 0; i < mesh.PositionCount; i += 4) {
        const Vector4x3 p = transform(Load(mesh.PositionGroups[i / 4]));
        Store(viewVerts + i, p.x, p.y, p.z, _mm_setzero_ps());
        summary.Add(classify(p), clipCodes + i);
    }
    return summary.Result();
}

CodeSummary TransformSkinnedVertices(const CameraProjection& view, const RelativePlacement& toCamera,
                                     std::span<const CVector3> positions, ViewVertex* viewVerts, uint8_t* clipCodes) {
    const Transformer transform(toCamera);
    const Classifier classify(view);
    Summary summary;
    for (size_t i = 0; i < positions.size(); i += 4) {
        const CVector3* four = &positions[i];
        CVector3 last[4];
        if (i + 4 > positions.size()) {
            for (size_t lane = 0; lane < 4; ++lane) {
                last[lane] = positions[std::min(i + lane, positions.size() - 1)];
            }
            four = last;
        }
        const Vector4x3 p = transform(Load(four));
        Store(viewVerts + i, p.x, p.y, p.z, _mm_setzero_ps());
        summary.Add(classify(p), clipCodes + i);
    }
    return summary.Result();
}

using Mark = void(const uint16_t* corners, uint8_t* clipCodes, uint8_t& faceCode);

// Marks the faces of one step whose bit is set in `front`.
template <Mark* mark>
void MarkFaces(uint32_t firstFace, uint32_t front, const CMeshInstance& mesh, uint8_t* clipCodes, uint8_t* faceCodes) {
    constexpr uint32_t kAllOutside = FourTimes(kClipOutside);
    std::memcpy(faceCodes + firstFace, &kAllOutside, sizeof(kAllOutside));
    const uint32_t left = mesh.FaceCount - firstFace;
    if (left < 4) {
        front &= (1u << left) - 1;
    }
    for (; front != 0; front &= front - 1) {
        const uint32_t face = firstFace + static_cast<uint32_t>(std::countr_zero(front));
        mark(&mesh.FaceIndices[3 * face], clipCodes, faceCodes[face]);
    }
}

template <Mark* mark>
void ClassifyFaces(const CVector3& eye, const CMeshInstance& mesh, uint8_t* clipCodes, uint8_t* faceCodes) {
    const Vector4x3 eyes = Broadcast(eye);
    for (uint32_t face = 0; face < mesh.FaceCount; face += 4) {
        const PlaneGroup& planes = mesh.PlaneGroups[face / 4];
        const Vector4x3 normals = {_mm_loadu_ps(planes.x), _mm_loadu_ps(planes.y), _mm_loadu_ps(planes.z)};
        const __m128 front = _mm_cmpgt_ps(Dot(normals, eyes), _mm_loadu_ps(planes.distance));
        MarkFaces<mark>(face, static_cast<uint32_t>(_mm_movemask_ps(front)), mesh, clipCodes, faceCodes);
    }
}

template <Mark* mark>
void ClassifyFacesInView(const ViewVertex* viewVerts, const CMeshInstance& mesh, uint8_t* clipCodes, uint8_t* faceCodes,
                         ViewVertex* faceNormals) {
    for (uint32_t face = 0; face < mesh.FaceCount; face += 4) {
        const uint16_t* corners[4];
        for (uint32_t lane = 0; lane < 4; ++lane) {
            corners[lane] = &mesh.FaceIndices[3 * std::min(face + lane, mesh.FaceCount - 1)];
        }
        const auto load = [viewVerts, &corners](int corner) {
            return Load(viewVerts[corners[0][corner]], viewVerts[corners[1][corner]], viewVerts[corners[2][corner]],
                        viewVerts[corners[3][corner]]);
        };
        const Vector4x3 a = load(0);
        const Vector4x3 normals = Cross(load(1) - a, load(2) - a);
        Store(faceNormals + face, normals.x, normals.y, normals.z, _mm_setzero_ps());
        const __m128 front = _mm_cmplt_ps(Dot(normals, a), _mm_setzero_ps());
        MarkFaces<mark>(face, static_cast<uint32_t>(_mm_movemask_ps(front)), mesh, clipCodes, faceCodes);
    }
}

uint32_t ProjectVertices(const CameraProjection& view, const ViewVertex* viewVerts, const uint8_t* clipCodes,
                         uint32_t count, ScreenVertex* screenVerts) {
    const Projector project(view);
    int projected = 0;
    for (uint32_t i = 0; i < count; i += 4) {
        const uint32_t codes = LoadCodes(clipCodes + i);
        const uint32_t nearer = (codes & FourTimes(kClipNear)) << 3;  // where kClipUsed stands
        const uint32_t wanted = codes & FourTimes(kClipUsed) & ~nearer;
        if (wanted != 0) {
            project(Load(viewVerts[i], viewVerts[i + 1], viewVerts[i + 2], viewVerts[i + 3]), screenVerts + i);
            projected += std::popcount(wanted);
        }
    }
    return static_cast<uint32_t>(projected);
}

uint32_t TransformAndProject(const CameraProjection& view, const RelativePlacement& toCamera, const CMeshInstance& mesh,
                             const uint8_t* clipCodes, ScreenVertex* screenVerts) {
    const Transformer transform(toCamera);
    const Projector project(view);
    int projected = 0;
    for (uint32_t i = 0; i < mesh.PositionCount; i += 4) {
        const uint32_t wanted = LoadCodes(clipCodes + i);
        if (wanted != 0) {
            project(transform(Load(mesh.PositionGroups[i / 4])), screenVerts + i);
            projected += std::popcount(wanted);
        }
    }
    return static_cast<uint32_t>(projected);
}

// The vector's length to 1 in its first three lanes; the fourth becomes 1. A vector without length gives zeros.
__m128 Normalize(__m128 v) {
    const __m128 squares = _mm_mul_ps(v, v);
    const __m128 y = _mm_shuffle_ps(squares, squares, _MM_SHUFFLE(1, 1, 1, 1));
    const __m128 z = _mm_shuffle_ps(squares, squares, _MM_SHUFFLE(2, 2, 2, 2));
    const __m128 x = _mm_shuffle_ps(squares, squares, _MM_SHUFFLE(0, 0, 0, 0));
    const __m128 length = _mm_add_ps(_mm_add_ps(x, y), z);
    return _mm_and_ps(_mm_mul_ps(v, _mm_rsqrt_ps(length)), _mm_cmpgt_ps(length, _mm_setzero_ps()));
}

void RebuildVertexNormals(const ViewVertex* faceNormals, const uint8_t* faceCodes, const uint8_t* clipCodes,
                          const CMeshInstance& mesh, VertexNormal* vertexNormals) {
    std::fill_n(vertexNormals, mesh.NormalCount, VertexNormal{});
    const __m128 once = _mm_set_ps(1.0f, 0.0f, 0.0f, 0.0f);
    for (uint32_t corner = 0; corner < mesh.CornerCount; corner += 3) {
        const uint32_t face = corner / 3;
        const bool visible = (faceCodes[face] & kClipOutside) == 0;
        const __m128 normal = _mm_add_ps(Normalize(_mm_load_ps(&faceNormals[face].x)), once);
        for (uint32_t c = corner; c < corner + 3; ++c) {
            if (visible || (clipCodes[mesh.FaceIndices[c]] & kClipUsed) != 0) {
                float* sum = &vertexNormals[mesh.CornerNormal[c]].x;
                _mm_store_ps(sum, _mm_add_ps(_mm_load_ps(sum), normal));
            }
        }
    }
    for (uint32_t i = 0; i < mesh.NormalCount; ++i) {
        const float uses = vertexNormals[i].uses;
        _mm_store_ps(&vertexNormals[i].x, Normalize(_mm_load_ps(&vertexNormals[i].x)));
        vertexNormals[i].uses = uses;
    }
}

}  // namespace

const VertexStages g_VectorStages = {
    .TransformVertices = TransformVertices,
    .TransformSkinnedVertices = TransformSkinnedVertices,
    .ClassifyFaces = ClassifyFaces<MarkFace>,
    .ClassifyFacesUnclipped = ClassifyFaces<MarkFaceUnclipped>,
    .ClassifyFacesInView = ClassifyFacesInView<MarkFace>,
    .ClassifyFacesInViewUnclipped = ClassifyFacesInView<MarkFaceUnclipped>,
    .ProjectVertices = ProjectVertices,
    .TransformAndProject = TransformAndProject,
    .RebuildVertexNormals = RebuildVertexNormals,
};
