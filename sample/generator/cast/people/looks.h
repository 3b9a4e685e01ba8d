// What tells one person from another, and the body that is built from it.
#pragma once

#include "sample/generator/cast/people/body.h"
#include "sample/generator/cast/workshop/model.h"

struct Face {
    CVector3 skin{0.95f, 0.73f, 0.58f};
    CVector3 eyes{0.30f, 0.20f, 0.10f};
    CVector3 hair;
    float nose = 1.0f;
    float eyeHeight = 1.0f;
    float smile = 1.0f;
    float worry = 0.0f;  // lifts the inner ends of the brows; below 0 it frowns
    float blush = 0.0f;
    bool hasLashes = false;
    bool hasFreckles = false;
    bool hasWrinkles = false;
    bool isSack = false;  // buttons and stitches
};

// The middle of a head of size 1.
constexpr CVector3 kHeadMiddle{0, -0.008f, 1.49f};

// A head of size 1, with its ears and its nose.
void AddHead(CModel& model, const Face& face);

// How far the hair reaches, in degrees from the crown.
struct Hairline {
    float front, side, back;
    float ragged = 0;
    float bald = 0;  // where it begins
};
void AddHair(CModel& model, const CVector3& colour, const Hairline& line);

struct Clothes {
    float girth = 1.0f;
    Paint top, sleeves, skirt, legs, boots, belt;
    float hem;  // height of the skirt's lower edge
};

// The body below the head, dressed.
CModel DressedBody(const Clothes& clothes, const CVector3& skin);
// A short cape that the arms take along; its point hangs `tail` lower in the back.
void AddMantle(CModel& model, float girth, float hem, float tail, Paint paint);
// Scales all that is on the head, about the neck.
void GrowHead(CModel& model, float size);
