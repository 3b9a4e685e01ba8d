// What the masons and carvers left. Places are metres on an upright face, y up.
#pragma once

// How deep the chisel went into the standing stone, 0 to 1; x = 0 is the middle of its face, y = 0 its foot.
float CarvingAt(float x, float y);

// The brightness of rows of cut blocks with dark seams; about 1.
float Masonry(float x, float y, float rowHeight);
