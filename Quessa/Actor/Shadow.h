// Shadows of volumes: drawn between begin and fill, they darken the parts of the screen that lie inside.
#pragma once

void qaEnableStencilShadows();
void qaDisableStencilShadows();
void qaBeginStencilShadows();
void qaFillStencilShadows(int darkness);  // 0 to 128
