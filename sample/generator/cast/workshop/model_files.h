// Models, moves and textures as the files that the engine reads.
#pragma once

#include <string>

#include "sample/generator/cast/workshop/model.h"
#include "sample/generator/paint/canvas.h"
#include "scene/scene_database.h"

// The rig's joints as objects, stood upright into the world, where the model looks along -z.
CSceneDatabase RigScene(const Rig& rig, CModel::Kind kind);
// Finishes a mesh of one material and puts it on a node.
void AddMesh(CSceneDatabase& scene, const std::string& node, CMeshDef mesh, const std::string& material);

// A skinned model's mesh is on the node "corps". With `cells` above 1 the texture is a row of so many pictures, of
// which the model wears the first.
std::string WriteModelFile(const CModel& model, const std::string& texture, int cells = 1);
std::string WriteMoveFile(const Rig& rig, CModel::Kind kind, const Move& move);
std::string WriteTextureFile(const CCanvas& picture);
