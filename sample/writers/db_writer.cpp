#include "sample/writers/db_writer.h"

#include "sample/writers/byte_writer.h"

namespace {

constexpr uint32_t kFileVersion = 11;
constexpr uint32_t kMeshVersion = 8;
constexpr uint32_t kObjectVersion = 7;
constexpr uint32_t kMaterialVersion = 4;
constexpr uint32_t kAnimationVersion = 11;

void PutCount(CByteWriter& out, size_t count) {
    out.Put(static_cast<uint32_t>(count));
}

void PutString(CByteWriter& out, const std::string& text) {
    PutCount(out, text.size() + 1);
    out.PutText({text.c_str(), text.size() + 1});
}

template <class T>
void PutArray(CByteWriter& out, const std::vector<T>& list) {
    PutCount(out, list.size());
    for (const T& element : list) {
        out.Put(element);
    }
}

void PutStrings(CByteWriter& out, const std::vector<std::string>& list) {
    PutCount(out, list.size());
    for (const std::string& text : list) {
        PutString(out, text);
    }
}

void PutEmptyLists(CByteWriter& out, int count) {
    for (int i = 0; i < count; ++i) {
        PutCount(out, 0);
    }
}

void PutRecord(CByteWriter& out, const std::string& text) {
    PutString(out, text);
}

void PutRecord(CByteWriter& out, const CMeshDef& mesh) {
    out.Put(kMeshVersion);
    PutString(out, mesh.name);
    PutString(out, mesh.secondName);
    out.Put(mesh.bounds.centre);
    for (int i = 0; i < 3; ++i) {
        out.Put(mesh.bounds.axes[i]);
        out.Put(mesh.bounds.halfExtents[i]);
    }
    out.Put(mesh.vertexCount);
    out.Put(mesh.faceCount);
    out.Put(mesh.cornerCount);
    PutStrings(out, mesh.materials);
    PutArray(out, mesh.positions);
    PutArray(out, mesh.firstWords);
    PutArray(out, mesh.faceMaterials);
    PutArray(out, mesh.secondWords);
    PutArray(out, mesh.cornerPositions);
    PutArray(out, mesh.cornerColours);
    PutArray(out, mesh.cornerNormals);
    for (const std::vector<TexCoord>& set : mesh.texCoords) {
        PutArray(out, set);
    }
    PutArray(out, mesh.thirdWords);
    PutArray(out, mesh.firstShorts);
    PutArray(out, mesh.materialFaceCounts);
    PutStrings(out, mesh.boneNames);
    PutArray(out, mesh.positionBones);
    PutArray(out, mesh.cornerRenderVertices);
    PutArray(out, mesh.materialVertexCounts);
    PutArray(out, mesh.renderVertexPositions);
    PutArray(out, mesh.renderVertexNormals);
    PutArray(out, mesh.renderNormals);
    PutArray(out, mesh.facePlanes);
    PutArray(out, mesh.edgePlanes);
}

void PutRecord(CByteWriter& out, const CSceneObjectDef& object) {
    out.Put(kObjectVersion);
    PutString(out, object.name);
    PutString(out, object.link);
    PutString(out, object.meshName);
    PutString(out, object.parentName);
    out.Put(object.orientation);
    out.Put(object.position);
    out.Put(object.scale);
    out.Put(object.flags);
}

void PutRecord(CByteWriter& out, const CMaterialDef& material) {
    out.Put(kMaterialVersion);
    for (const std::string& map : material.maps) {
        PutString(out, map);
    }
    out.Put(material.values);
    out.Put(material.extra);
}

void PutRecord(CByteWriter& out, const CNodeAnimDef& animation) {
    out.Put(kAnimationVersion);
    PutString(out, animation.name);
    PutString(out, animation.secondName);
    out.Put(animation.frameCount);
    PutEmptyLists(out, 4);  // three of keys with tangents and one of point lists
    PutCount(out, animation.notes.size());
    for (const NoteKey& note : animation.notes) {
        out.Put(note.time);
        PutString(out, note.text);
    }
    PutArray(out, animation.rotations);
    PutArray(out, animation.scales);
    PutArray(out, animation.positions);
}

void PutRecord(CByteWriter& out, const CCameraDef& camera) {
    PutString(out, camera.name);
    PutString(out, camera.secondName);
    out.Put(camera.orientation);
    out.Put(camera.position);
    out.Put(camera.parameters);
}

void PutRecord(CByteWriter& out, const CLightDef& light) {
    PutString(out, light.name);
    PutString(out, light.secondName);
    out.Put(light.orientation);
    out.Put(light.position);
    out.Put(light.colours);
    out.Put(light.range);
    out.Put(light.attenuation);
    out.Put(light.coneAngle);
    out.Put(light.intensity);
    out.Put(light.flags);
}

template <class T>
void PutTable(CByteWriter& out, const CSceneDatabase::Table<T>& table) {
    PutCount(out, table.size());
    for (const auto& [key, record] : table) {
        PutString(out, key);
        PutRecord(out, record);
    }
}

}  // namespace

std::string WriteSceneFile(const CSceneDatabase& scene) {
    CByteWriter out;
    out.Put(uint32_t{0});
    out.Put(kFileVersion);
    PutTable(out, scene.texts);
    PutTable(out, scene.meshes);
    PutTable(out, scene.objects);
    PutTable(out, scene.materials);
    PutTable(out, scene.animations);
    PutTable(out, scene.cameras);
    PutTable(out, scene.lights);
    return out.Bytes();
}

void FinishMesh(CMeshDef& mesh) {
    mesh.vertexCount = static_cast<uint32_t>(mesh.positions.size());
    mesh.cornerCount = static_cast<uint32_t>(mesh.cornerPositions.size());
    mesh.faceCount = mesh.cornerCount / 3;
    BoundingBox box;
    for (const CVector3& p : mesh.positions) {
        box.Grow(p);
    }
    mesh.bounds = OrientedBox::Of(box);
}
