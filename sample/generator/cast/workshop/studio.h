// Pictures of models without the engine: for contact sheets, portraits, icons and films.
#pragma once

#include "sample/generator/cast/workshop/atlas.h"

// A model with its texture, ready to be drawn.
struct Sitter {
    explicit Sitter(const CModel& model, int textureSide = 256);

    Rig rig;
    std::vector<CAtlas::Triangle> triangles;
    CCanvas texture;
};

// A view without perspective.
struct Shot {
    CVector3 target;     // what shows in the picture's middle
    float height;        // metres from the picture's top to its bottom
    float turn = 25.0f;  // degrees by which everything is turned to its left; 0 shows it from the front
    float tilt = 8.0f;   // degrees by which the eye looks down
    CVector3 ambient{0.52f, 0.50f, 0.56f};
    CVector3 light{0.66f, 0.60f, 0.50f};
    CVector3 toLight{-0.45f, -0.70f, 0.55f};  // for an eye that looks along +y, with z up
    int samples = 3;                          // along each side of a pixel
};

// Shows all of the sitter at rest, from whichever side.
Shot WholeShot(const Sitter& sitter);

class CStudio {
public:
    CStudio(int width, int height, const Shot& shot);

    // An empty pose is the rest.
    void Draw(const Sitter& sitter, Pose pose = {}, const Placement& place = {});

    // With smooth edges; see-through where nothing is drawn.
    CCanvas Picture() const;

private:
    struct Corner {
        Point2 place;
        float depth;
        Point2 texture;
        CVector3 light;
    };
    void Fill(const Corner& a, const Corner& b, const Corner& c, const CCanvas& texture);

    Shot shot;
    CCanvas picture;
    CField depths;
};
