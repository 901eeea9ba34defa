// Small curves over the picture, for whoever works on the program: the time of each frame, and the free heap.
#pragma once

void qdEnableGraphs(bool enable);

// The end of a scene calls it.
void qdDrawGraphs();
