// How much a pixel and its six neighbours to each side count.
const float GAUSSIAN[7] = float[](0.13005, 0.12386, 0.10698, 0.08380, 0.05954, 0.03837, 0.02242);
