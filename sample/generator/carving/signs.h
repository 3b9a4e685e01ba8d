// What stands on the buttons. Each sign is a shape about the origin that reaches from -1 to 1.
#pragma once

#include "sample/generator/pictures/cast.h"

using Sign = float (*)(Point2);

namespace sign {

float Onward(Point2 p);  // a triangle to the right
float Backward(Point2 p);
float Upward(Point2 p);
float Downward(Point2 p);
float Chevron(Point2 p);
float Chevrons(Point2 p);
float Undo(Point2 p);
float Redo(Point2 p);
float Cross(Point2 p);
float House(Point2 p);
float Bars(Point2 p);
float List(Point2 p);
float Book(Point2 p);
float Swords(Point2 p);
float Pouch(Point2 p);
float Question(Point2 p);
float Signpost(Point2 p);

}  // namespace sign

Shape Placed(Sign sign, Point2 centre, float radius);
