// The people of Brennock. All have the skeleton of BodyRig.
#pragma once

#include "sample/generator/cast/workshop/model.h"

CModel Wennet();
CModel Osk();
CModel Ebbrit();
CModel Corm();
CModel Marrel();
// `blush` from 0 to 1 changes nothing but his texture.
CModel Tavi(float blush = 0.0f);
CModel Nib();
CModel Dunnic();
CModel Scarecrow();
