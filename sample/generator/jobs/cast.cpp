// The meshes, textures and animations of the people, the things and the effects.
#include "sample/generator/cast/cast.h"

#include "sample/generator/cast/contact_sheets.h"
#include "sample/generator/cast/effects.h"
#include "sample/generator/cast/people/people.h"
#include "sample/generator/cast/workshop/model_files.h"
#include "sample/generator/install/job.h"

namespace {

// Tavi's texture is a row of pictures, through which the effect "blush" steps.
constexpr float kBlushes[] = {0, 0.55f, 1, 0.55f};
constexpr int kBlushCells = std::size(kBlushes);

CCanvas PaintBlushes(int side) {
    CCanvas row(side * kBlushCells, side);
    for (int cell = 0; cell < kBlushCells; ++cell) {
        row.Lay(CAtlas(Tavi(kBlushes[cell])).Painted(side), cell * side, 0);
    }
    return row;
}

void WriteMember(const CInstallation& installation, const CastMember& member) {
    const std::string name = member.name;
    const CModel model = member.model();
    const bool blushes = name == "tavi";
    installation.Write("Objets/Mesh/" + name + ".db", WriteModelFile(model, name, blushes ? kBlushCells : 1));
    if (model.patches.empty()) {
        return;
    }
    const Sitter sitter(model, member.textureSide);
    installation.Write("Objets/Texture/" + name + ".tga",
                       WriteTextureFile(blushes ? PaintBlushes(member.textureSide) : sitter.texture));
    if (installation.WantsLooks()) {
        installation.WriteLook("cast_" + name, PaintViews(sitter));
    }
    for (const Move& move : member.moves != nullptr ? member.moves() : Moves()) {
        installation.Write("Objets/Anim/" + move.name + ".db", WriteMoveFile(model.rig, model.kind, move));
        if (installation.WantsLooks()) {
            installation.WriteLook("move_" + move.name, PaintMove(sitter, move));
        }
    }
}

}  // namespace

void RunJob(const CInstallation& installation) {
    InParallel(static_cast<int>(Cast().size()), [&](int i) { WriteMember(installation, Cast()[i]); });
    installation.Write("Objets/Texture/ombre.tga", WriteTextureFile(PaintGroundShade(true)));
    installation.Write("Objets/Texture/ombreH.tga", WriteTextureFile(PaintGroundShade(false)));
    for (const Effect& effect : Effects()) {
        installation.Write("Objets/Effets/Mesh/" + effect.name + ".db", effect.model);
        installation.Write("Objets/Effets/Texture/" + effect.name + ".tga", WriteTextureFile(effect.texture));
        installation.WriteLook("effect_" + effect.name, {effect.texture});
    }
}
