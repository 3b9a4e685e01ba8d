// Scene files (.db): what a 3D scene was exported to, as it is stored.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <istream>
#include <map>
#include <string>
#include <vector>

#include "base/quaternion.h"
#include "base/vector.h"
#include "scene/bounds.h"
#include "scene/mesh_instance.h"

// Lists named "words", "shorts" or "second" are read and kept for whoever may need them; nothing here does.
struct CMeshDef {
    std::string name;
    OrientedBox bounds;
    std::string secondName;
    uint32_t vertexCount = 0;
    uint32_t faceCount = 0;
    uint32_t cornerCount = 0;  // three for each face
    std::vector<std::string> materials;
    std::vector<CVector3> positions;
    std::vector<uint32_t> firstWords;
    std::vector<uint8_t> faceMaterials;
    std::vector<uint32_t> secondWords;
    std::vector<uint16_t> cornerPositions;
    std::vector<uint32_t> cornerColours;
    std::vector<CVector3> cornerNormals;
    std::array<std::vector<TexCoord>, 3> texCoords;  // one for each corner
    std::vector<uint32_t> thirdWords;
    std::vector<uint16_t> firstShorts;
    std::vector<uint16_t> materialFaceCounts;
    std::vector<std::string> boneNames;
    std::vector<uint8_t> positionBones;
    // Render vertices: corners that share position, normal and material.
    std::vector<uint16_t> cornerRenderVertices;
    std::vector<uint16_t> materialVertexCounts;
    std::vector<uint16_t> renderVertexPositions;
    std::vector<uint16_t> renderVertexNormals;
    std::vector<CVector3> renderNormals;
    std::vector<Plane> facePlanes;
    std::vector<Plane> edgePlanes;  // three for each face
};

enum SceneObjectFlag : uint32_t { kObjectBone = 1 };

struct CSceneObjectDef {
    std::string name;
    std::string meshName;    // key into the meshes
    std::string parentName;  // empty at the top level
    std::string link;        // names of the objects that this one leads to
    CQuaternion orientation;
    CVector3 position;
    float scale = 1.0f;
    uint32_t flags = 0;
    std::vector<uint32_t> words;
    std::vector<TexCoord> pairs;
    std::vector<std::string> names;
    std::vector<uint16_t> shorts;
};

struct CMaterialDef {
    std::array<std::string, 7> maps;  // the third is the texture
    std::array<uint32_t, 7> values{};
    float extra = 1.0f;
};

// Tension, continuity, bias and the two eases of a key, as they are stored.
using TcbParameters = std::array<uint32_t, 5>;

struct TcbRotationKey {
    int32_t time;
    CQuaternion value;
    CQuaternion tangents[2];
    uint32_t word;
    TcbParameters parameters;
};
struct TcbScaleKey {
    int32_t time;
    CVector3 value;  // its x is the scale
    TcbParameters parameters;
};
struct TcbPositionKey {
    int32_t time;
    CVector3 value;
    CVector3 tangents[2];
    TcbParameters parameters;
};
struct PointListKey {
    std::string text;
    uint32_t word;
    std::vector<CVector3> points;
    TcbParameters parameters;
};
struct NoteKey {
    int32_t time;
    std::string text;
};
struct LinearRotationKey {
    int32_t time;
    CQuaternion value;
};
struct LinearVectorKey {
    int32_t time;
    CVector3 value;
};

// Times are frames of the animation.
struct CNodeAnimDef {
    std::string name;
    uint32_t frameCount = 0;
    std::string secondName;
    std::vector<TcbRotationKey> tcbRotations;
    std::vector<TcbScaleKey> tcbScales;
    std::vector<TcbPositionKey> tcbPositions;
    std::vector<PointListKey> pointLists;
    std::vector<NoteKey> notes;
    std::vector<LinearRotationKey> rotations;
    std::vector<LinearVectorKey> scales;
    std::vector<LinearVectorKey> positions;
};

struct CCameraDef {
    std::string name;
    std::string secondName;
    CQuaternion orientation;
    CVector3 position;
    std::array<uint32_t, 4> parameters{0, 0, 0, 1};
};

struct CLightDef {
    std::string name;
    std::string secondName;
    CQuaternion orientation;
    CVector3 position;
    uint32_t colours[3] = {};  // ambient, diffuse and specular: 0xAARRGGBB
    float range = 0.0f;
    float attenuation[2] = {};
    float coneAngle = 0.0f;  // radians
    float intensity = 0.0f;
    uint32_t flags = 0;
};

class CSceneDatabase {
public:
    template <class T>
    using Table = std::map<std::string, T, std::less<>>;

    // Reads a whole file, opened without text translation. One that ends early leaves the rest at its defaults.
    // A version newer than 11 throws a runtime error.
    void Load(std::istream& stream);
    void Clear();
    void Read(std::istream& stream);

    uint32_t version = 0;
    Table<std::string> texts;
    Table<CMeshDef> meshes;
    Table<CSceneObjectDef> objects;
    Table<CMaterialDef> materials;
    Table<CNodeAnimDef> animations;
    Table<CCameraDef> cameras;
    Table<CLightDef> lights;
};
