// Up to eight positions or four faces a step. A last, partial step fills up with others and writes them too: the
// pipeline's buffers have room for whole steps.
#include <emmintrin.h>

#include <algorithm>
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

// Tests against those of the view's planes that `planes` names.
class Classifier {
public:
    Classifier(const CameraProjection& view, uint32_t planes)
        : planes(planes),
          nearZ(_mm_set1_ps(view.nearZ)),
          farZ(_mm_set1_ps(view.farZ)),
          left(_mm_set1_ps(view.slopeLeft)),
          top(_mm_set1_ps(view.slopeTop)),
          right(_mm_set1_ps(view.slopeRight)),
          bottom(_mm_set1_ps(view.slopeBottom)) {}

    // Four codes, a word each.
    __m128i operator()(const Vector4x3& p) const {
        const __m128 depth = Choose(kClipNear, p.z, nearZ, kClipFar, farZ);
        const __m128 column = Choose(kClipLeft, p.x, _mm_mul_ps(p.z, left), kClipRight, _mm_mul_ps(p.z, right));
        const __m128 row = Choose(kClipTop, p.y, _mm_mul_ps(p.z, top), kClipBottom, _mm_mul_ps(p.z, bottom));
        return _mm_castps_si128(_mm_or_ps(_mm_or_ps(depth, column), row));
    }

private:
    // lowCode where the value is below `low`, else highCode where it is above `high`.
    __m128 Choose(int lowCode, __m128 value, __m128 low, int highCode, __m128 high) const {
        __m128 below = _mm_setzero_ps();
        __m128 code = below;
        if ((planes & static_cast<uint32_t>(lowCode)) != 0) {
            below = _mm_cmplt_ps(value, low);
            code = _mm_and_ps(below, _mm_castsi128_ps(_mm_set1_epi32(lowCode)));
        }
        if ((planes & static_cast<uint32_t>(highCode)) != 0) {
            const __m128 above = _mm_andnot_ps(below, _mm_cmpgt_ps(value, high));
            code = _mm_or_ps(code, _mm_and_ps(above, _mm_castsi128_ps(_mm_set1_epi32(highCode))));
        }
        return code;
    }

    uint32_t planes;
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

constexpr uint32_t FourTimes(uint8_t code) {
    return code * 0x01010101u;
}

// kClipUsed for those of four positions that are used and not nearer than the near plane.
uint32_t WantedOf(const uint8_t* clipCodes) {
    uint32_t codes;
    std::memcpy(&codes, clipCodes, sizeof(codes));
    const uint32_t nearer = (codes & FourTimes(kClipNear)) << 3;  // where kClipUsed stands
    return codes & FourTimes(kClipUsed) & ~nearer;
}

uint32_t CountOf(uint32_t wanted) {
    return (wanted >> 7) * 0x01010101u >> 24;
}

// Writes the codes of eight positions, a word each, as bytes, and sums them up.
class CodeWriter {
public:
    void Write(__m128i first, __m128i second, uint8_t* clipCodes) {
        const __m128i shorts = _mm_packs_epi32(first, second);
        _mm_storel_epi64(reinterpret_cast<__m128i*>(clipCodes), _mm_packus_epi16(shorts, shorts));
        all = _mm_and_si128(all, shorts);
        any = _mm_or_si128(any, shorts);
    }
    CodeSummary Result() const {
        CodeSummary summary;
        alignas(16) uint16_t allShorts[8];
        alignas(16) uint16_t anyShorts[8];
        _mm_store_si128(reinterpret_cast<__m128i*>(allShorts), all);
        _mm_store_si128(reinterpret_cast<__m128i*>(anyShorts), any);
        for (int i = 0; i < 8; ++i) {
            summary.all &= static_cast<uint8_t>(allShorts[i]);
            summary.any |= static_cast<uint8_t>(anyShorts[i]);
        }
        return summary;
    }

private:
    __m128i all = _mm_set1_epi16(0xFF);
    __m128i any = _mm_setzero_si128();
};

CodeSummary CodeVertices(const CameraProjection& view, const RelativePlacement& toCamera, const CMeshInstance& mesh,
                         uint32_t planes, uint8_t* clipCodes) {
    const Transformer transform(toCamera);
    const Classifier classify(view, planes);
    CodeWriter codes;
    // There are whole pairs of groups. What fills the last ones up repeats positions, so it adds nothing to the sums.
    const PositionGroup* group = mesh.PositionGroups.data();
    const uint32_t count = mesh.PositionCount;
    for (uint32_t i = 0; i < count; i += 8, group += 2) {
        codes.Write(classify(transform(Load(group[0]))), classify(transform(Load(group[1]))), clipCodes + i);
    }
    return codes.Result();
}

void TransformVertices(const RelativePlacement& toCamera, const CMeshInstance& mesh, ViewVertex* viewVerts) {
    const Transformer transform(toCamera);
    for (uint32_t i = 0; i < mesh.PositionCount; i += 4) {
        const Vector4x3 p = transform(Load(mesh.PositionGroups[i / 4]));
        Store(viewVerts + i, p.x, p.y, p.z, _mm_setzero_ps());
    }
}

// Four positions from `first` on; past the last one, that one again.
Vector4x3 LoadFour(std::span<const CVector3> positions, size_t first) {
    if (first + 4 <= positions.size()) {
        return Load(&positions[first]);
    }
    CVector3 four[4];
    for (size_t lane = 0; lane < 4; ++lane) {
        four[lane] = positions[std::min(first + lane, positions.size() - 1)];
    }
    return Load(four);
}

CodeSummary TransformSkinnedVertices(const CameraProjection& view, const RelativePlacement& toCamera,
                                     std::span<const CVector3> positions, ViewVertex* viewVerts, uint8_t* clipCodes) {
    const Transformer transform(toCamera);
    const Classifier classify(view, kClipPlanes);
    CodeWriter codes;
    for (size_t i = 0; i < positions.size(); i += 8) {
        const Vector4x3 p = transform(LoadFour(positions, i));
        const Vector4x3 q = transform(LoadFour(positions, i + 4));
        Store(viewVerts + i, p.x, p.y, p.z, _mm_setzero_ps());
        Store(viewVerts + i + 4, q.x, q.y, q.z, _mm_setzero_ps());
        codes.Write(classify(p), classify(q), clipCodes + i);
    }
    return codes.Result();
}

// Marks the faces of one step after the other.
template <bool clipped>
class FaceMarker {
public:
    FaceMarker(const CMeshInstance& mesh, const uint8_t* clipCodes, uint8_t* marks, uint8_t* faceCodes)
        : corners(mesh.FaceIndices.data()), clipCodes(clipCodes), marks(marks), faceCodes(faceCodes) {}

    // `front` has a bit for each of the four faces that looks at the eye.
    void operator()(uint32_t firstFace, int front) const {
        constexpr uint32_t kAllOutside = FourTimes(kClipOutside);
        std::memcpy(faceCodes + firstFace, &kAllOutside, sizeof(kAllOutside));
        if (front == 0) {
            return;
        }
        for (uint32_t lane = 0; lane < 4; ++lane) {
            if ((front >> lane & 1) != 0) {
                const uint32_t face = firstFace + lane;
                MarkFace<clipped>(corners + 3 * face, clipCodes, marks, faceCodes[face]);
            }
        }
    }

private:
    const uint16_t* corners;
    const uint8_t* clipCodes;
    uint8_t* marks;
    uint8_t* faceCodes;
};

// Without the lanes past the last face.
int KeepFaces(int front, uint32_t left) {
    return left < 4 ? front & ((1 << left) - 1) : front;
}

template <bool clipped>
void ClassifyFaces(const CVector3& eye, const CMeshInstance& mesh, const uint8_t* clipCodes, uint8_t* marks,
                   uint8_t* faceCodes) {
    const FaceMarker<clipped> mark(mesh, clipCodes, marks, faceCodes);
    const Vector4x3 eyes = Broadcast(eye);
    const PlaneGroup* planes = mesh.PlaneGroups.data();
    const uint32_t count = mesh.FaceCount;
    for (uint32_t face = 0; face < count; face += 4, ++planes) {
        const Vector4x3 normals = {_mm_loadu_ps(planes->x), _mm_loadu_ps(planes->y), _mm_loadu_ps(planes->z)};
        const __m128 front = _mm_cmpgt_ps(Dot(normals, eyes), _mm_loadu_ps(planes->distance));
        mark(face, KeepFaces(_mm_movemask_ps(front), count - face));
    }
}

template <bool clipped>
void ClassifyFacesInView(const ViewVertex* viewVerts, const CMeshInstance& mesh, const uint8_t* clipCodes,
                         uint8_t* marks, uint8_t* faceCodes, ViewVertex* faceNormals) {
    const FaceMarker<clipped> mark(mesh, clipCodes, marks, faceCodes);
    const uint16_t* indices = mesh.FaceIndices.data();
    const uint32_t count = mesh.FaceCount;
    for (uint32_t face = 0; face < count; face += 4) {
        const uint16_t* corners[4];
        for (uint32_t lane = 0; lane < 4; ++lane) {
            corners[lane] = indices + 3 * std::min(face + lane, count - 1);
        }
        const auto load = [viewVerts, &corners](int corner) {
            return Load(viewVerts[corners[0][corner]], viewVerts[corners[1][corner]], viewVerts[corners[2][corner]],
                        viewVerts[corners[3][corner]]);
        };
        const Vector4x3 a = load(0);
        const Vector4x3 normals = Cross(load(1) - a, load(2) - a);
        Store(faceNormals + face, normals.x, normals.y, normals.z, _mm_setzero_ps());
        const __m128 front = _mm_cmplt_ps(Dot(normals, a), _mm_setzero_ps());
        mark(face, KeepFaces(_mm_movemask_ps(front), count - face));
    }
}

uint32_t ProjectVertices(const CameraProjection& view, const ViewVertex* viewVerts, const uint8_t* clipCodes,
                         uint32_t count, ScreenVertex* screenVerts) {
    const Projector project(view);
    uint32_t projected = 0;
    for (uint32_t i = 0; i < count; i += 4) {
        const uint32_t wanted = WantedOf(clipCodes + i);
        if (wanted != 0) {
            project(Load(viewVerts[i], viewVerts[i + 1], viewVerts[i + 2], viewVerts[i + 3]), screenVerts + i);
            projected += CountOf(wanted);
        }
    }
    return projected;
}

uint32_t TransformAndProject(const CameraProjection& view, const RelativePlacement& toCamera, const CMeshInstance& mesh,
                             const uint8_t* clipCodes, ScreenVertex* screenVerts) {
    const Transformer transform(toCamera);
    const Projector project(view);
    const PositionGroup* groups = mesh.PositionGroups.data();
    const uint32_t count = mesh.PositionCount;
    uint32_t projected = 0;
    for (uint32_t i = 0; i < count; i += 4) {
        const uint32_t wanted = WantedOf(clipCodes + i);
        if (wanted != 0) {
            project(transform(Load(groups[i / 4])), screenVerts + i);
            projected += CountOf(wanted);
        }
    }
    return projected;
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
    .CodeVertices = CodeVertices,
    .TransformVertices = TransformVertices,
    .TransformSkinnedVertices = TransformSkinnedVertices,
    .ClassifyFaces = ClassifyFaces<true>,
    .ClassifyFacesUnclipped = ClassifyFaces<false>,
    .ClassifyFacesInView = ClassifyFacesInView<true>,
    .ClassifyFacesInViewUnclipped = ClassifyFacesInView<false>,
    .ProjectVertices = ProjectVertices,
    .TransformAndProject = TransformAndProject,
    .RebuildVertexNormals = RebuildVertexNormals,
};
