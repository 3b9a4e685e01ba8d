#include "scene/scene_database.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <sstream>
#include <stdexcept>
#include <string_view>

#include "base/byte_reader.h"

namespace {

constexpr uint32_t kNewestVersion = 11;

uint32_t ReadU32(CByteReader& in) {
    return in.Read<uint32_t>();
}

// Past the end of the file a field keeps its default.
template <class T>
void ReadField(CByteReader& in, T& field) {
    const T value = in.Read<T>();
    if (in.Ok()) {
        field = value;
    }
}

// The count takes in the closing NUL; the text ends at the first one.
std::string ReadString(CByteReader& in) {
    const std::span<const uint8_t> bytes = in.Take(ReadU32(in));
    return {bytes.begin(), std::find(bytes.begin(), bytes.end(), uint8_t{0})};
}

OrientedBox ReadOrientedBox(CByteReader& in) {
    OrientedBox box;
    box.centre = in.Read<CVector3>();
    float squares = 0.0f;
    for (int i = 0; i < 3; ++i) {
        box.axes[i] = in.Read<CVector3>();
        box.halfExtents[i] = in.Read<float>();
        squares += box.halfExtents[i] * box.halfExtents[i];
    }
    box.radius = std::sqrt(squares);
    return box;
}

// The elements lie packed. A count that reaches past the end of the file gives none.
template <class T>
void ReadArray(CByteReader& in, std::vector<T>& list) {
    static_assert(std::is_trivially_copyable_v<T>);
    const size_t count = ReadU32(in);
    const std::span<const uint8_t> bytes = in.Take(count * sizeof(T));
    list.resize(bytes.size() / sizeof(T));
    if (!bytes.empty()) {
        std::memcpy(static_cast<void*>(list.data()), bytes.data(), bytes.size());
    }
}

template <class T>
void SkipArray(CByteReader& in) {
    const size_t count = ReadU32(in);
    in.Take(count * sizeof(T));
}

// Elements of varying length, until the count or the file ends.
template <class T, class ReadElement>
void ReadList(CByteReader& in, std::vector<T>& list, ReadElement readElement) {
    list.clear();
    for (uint32_t left = ReadU32(in); left > 0 && in.Ok(); --left) {
        T element = readElement(in);
        if (in.Ok()) {
            list.push_back(std::move(element));
        }
    }
}

// Old meshes store a normal for each face instead of its plane.
void MakeFacePlanes(const std::vector<CVector3>& normals, CMeshDef& mesh) {
    mesh.facePlanes.clear();
    for (size_t face = 0; face < normals.size(); ++face) {
        const size_t corner = 3 * face;
        if (corner >= mesh.cornerPositions.size() || mesh.cornerPositions[corner] >= mesh.positions.size()) {
            return;
        }
        mesh.facePlanes.push_back({normals[face], Dot(normals[face], mesh.positions[mesh.cornerPositions[corner]])});
    }
}

void ReadMeshDef(CByteReader& in, CMeshDef& mesh) {
    const uint32_t version = ReadU32(in);
    if (version == 0) {
        return;
    }
    std::vector<CVector3> faceNormals;
    mesh.name = ReadString(in);
    mesh.secondName = ReadString(in);
    mesh.bounds = ReadOrientedBox(in);
    ReadField(in, mesh.vertexCount);
    ReadField(in, mesh.faceCount);
    ReadField(in, mesh.cornerCount);
    ReadList(in, mesh.materials, ReadString);
    ReadArray(in, mesh.positions);
    ReadArray(in, mesh.firstWords);
    if (version <= 7) {
        SkipArray<uint16_t>(in);
    }
    ReadArray(in, mesh.faceMaterials);
    if (version <= 5) {
        ReadArray(in, faceNormals);
    }
    ReadArray(in, mesh.secondWords);
    ReadArray(in, mesh.cornerPositions);
    ReadArray(in, mesh.cornerColours);
    ReadArray(in, mesh.cornerNormals);
    for (std::vector<TexCoord>& set : mesh.texCoords) {
        ReadArray(in, set);
    }
    ReadArray(in, mesh.thirdWords);
    if (version <= 5) {
        SkipArray<CVector3>(in);
    }
    if (version >= 4) {
        ReadArray(in, mesh.firstShorts);
        ReadArray(in, mesh.materialFaceCounts);
        if (version <= 5) {
            SkipArray<uint32_t>(in);
        }
        ReadList(in, mesh.boneNames, ReadString);
        ReadArray(in, mesh.positionBones);
        ReadArray(in, mesh.cornerRenderVertices);
        ReadArray(in, mesh.materialVertexCounts);
        ReadArray(in, mesh.renderVertexPositions);
        ReadArray(in, mesh.renderVertexNormals);
        ReadArray(in, mesh.renderNormals);
    }
    if (version == 5) {
        SkipArray<uint16_t>(in);
    }
    if (version >= 6) {
        ReadArray(in, mesh.facePlanes);
        ReadArray(in, mesh.edgePlanes);
    } else {
        MakeFacePlanes(faceNormals, mesh);
        mesh.edgePlanes.clear();
    }
}

void ReadSceneObjectDef(CByteReader& in, CSceneObjectDef& object) {
    const uint32_t version = ReadU32(in);
    if (version == 0) {
        return;
    }
    object.name = ReadString(in);
    object.link = ReadString(in);
    object.meshName = ReadString(in);
    object.parentName = ReadString(in);
    ReadField(in, object.orientation);
    ReadField(in, object.position);
    ReadField(in, object.scale);
    object.flags = 0;
    if (version >= 7) {
        ReadField(in, object.flags);
    }
    if (version >= 9) {
        ReadArray(in, object.words);
    }
    if (version >= 10) {
        ReadArray(in, object.pairs);
        ReadList(in, object.names, ReadString);
        ReadArray(in, object.shorts);
    }
}

void ReadMaterialDef(CByteReader& in, CMaterialDef& material) {
    const uint32_t version = ReadU32(in);
    if (version == 0) {
        return;
    }
    for (std::string& map : material.maps) {
        map = ReadString(in);
    }
    ReadField(in, material.values);
    material.extra = 1.0f;
    if (version >= 4) {
        ReadField(in, material.extra);
    }
}

// Records below version 9 hold one more value after that of each key.
template <class Value>
Value ReadKeyValue(CByteReader& in, uint32_t version) {
    const Value value = in.Read<Value>();
    if (version < 9) {
        in.Take(sizeof(Value));
    }
    return value;
}

void ReadTcbKeys(CByteReader& in, uint32_t version, CNodeAnimDef& animation) {
    ReadList(in, animation.tcbRotations, [version](CByteReader& in) {
        TcbRotationKey key{};
        ReadField(in, key.time);
        key.value = ReadKeyValue<CQuaternion>(in, version);
        ReadField(in, key.tangents[0]);
        ReadField(in, key.tangents[1]);
        ReadField(in, key.word);
        ReadField(in, key.parameters);
        return key;
    });
    ReadList(in, animation.tcbScales, [version](CByteReader& in) {
        TcbScaleKey key{};
        ReadField(in, key.time);
        key.value = ReadKeyValue<CVector3>(in, version);
        ReadField(in, key.parameters);
        return key;
    });
    ReadList(in, animation.tcbPositions, [version](CByteReader& in) {
        TcbPositionKey key{};
        ReadField(in, key.time);
        key.value = ReadKeyValue<CVector3>(in, version);
        ReadField(in, key.tangents[0]);
        ReadField(in, key.tangents[1]);
        ReadField(in, key.parameters);
        return key;
    });
}

void ReadNodeAnimDef(CByteReader& in, CNodeAnimDef& animation) {
    const uint32_t version = ReadU32(in);
    if (version == 0) {
        return;
    }
    animation.name = ReadString(in);
    animation.secondName = ReadString(in);
    ReadField(in, animation.frameCount);
    ReadTcbKeys(in, version, animation);
    ReadList(in, animation.pointLists, [](CByteReader& in) {
        PointListKey key{};
        key.text = ReadString(in);
        ReadField(in, key.word);
        ReadArray(in, key.points);
        ReadField(in, key.parameters);
        return key;
    });
    if (version >= 4) {
        ReadList(in, animation.notes, [](CByteReader& in) {
            NoteKey key{};
            ReadField(in, key.time);
            key.text = ReadString(in);
            return key;
        });
    }
    if (version >= 11) {
        ReadArray(in, animation.rotations);
        ReadArray(in, animation.scales);
        ReadArray(in, animation.positions);
    }
}

void ReadCameraDef(CByteReader& in, CCameraDef& camera) {
    camera.name = ReadString(in);
    camera.secondName = ReadString(in);
    ReadField(in, camera.orientation);
    ReadField(in, camera.position);
    ReadField(in, camera.parameters);
}

void ReadLightDef(CByteReader& in, CLightDef& light) {
    light.name = ReadString(in);
    light.secondName = ReadString(in);
    ReadField(in, light.orientation);
    ReadField(in, light.position);
    for (uint32_t& colour : light.colours) {
        ReadField(in, colour);
    }
    ReadField(in, light.range);
    ReadField(in, light.attenuation[0]);
    ReadField(in, light.attenuation[1]);
    ReadField(in, light.coneAngle);
    ReadField(in, light.intensity);
    ReadField(in, light.flags);
}

void ReadText(CByteReader& in, std::string& text) {
    text = ReadString(in);
}

// A name that comes again is read into the entry that is there.
template <class T, class ReadRecord>
void ReadTable(CByteReader& in, CSceneDatabase::Table<T>& table, ReadRecord readRecord) {
    for (uint32_t left = ReadU32(in); left > 0 && in.Ok(); --left) {
        const std::string key = ReadString(in);
        if (in.Ok()) {
            readRecord(in, table[key]);
        }
    }
}

}  // namespace

void CSceneDatabase::Load(std::istream& stream) {
    Clear();
    Read(stream);
}

void CSceneDatabase::Clear() {
    texts.clear();
    meshes.clear();
    objects.clear();
    materials.clear();
    animations.clear();
    cameras.clear();
    lights.clear();
}

void CSceneDatabase::Read(std::istream& stream) {
    std::ostringstream copy;  // in large blocks
    copy << stream.rdbuf();
    const std::string_view file = copy.view();
    CByteReader in({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    ReadU32(in);
    version = ReadU32(in);
    if (version > kNewestVersion) {
        throw std::runtime_error("Load, invalid .db file");
    }
    if (version >= 1) {
        ReadTable(in, texts, ReadText);
        ReadTable(in, meshes, ReadMeshDef);
        ReadTable(in, objects, ReadSceneObjectDef);
        ReadTable(in, materials, ReadMaterialDef);
        ReadTable(in, animations, ReadNodeAnimDef);
    }
    if (version >= 2) {
        ReadTable(in, cameras, ReadCameraDef);
        ReadTable(in, lights, ReadLightDef);
    }
    // Versions 3 to 8 end in one more table that nothing needs.
}
