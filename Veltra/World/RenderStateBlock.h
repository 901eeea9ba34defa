// Applies the render states that a template gives a node (CECBaseRenderStateBlock).
#pragma once

class CVWorldNode;
struct CECBaseRenderStateBlock;

void ApplyRenderStateBlock(const CECBaseRenderStateBlock& block);

// Whoever draws a node begins with this. False when the template says nothing: then the node's class sets its own.
bool CVApplyRenderStates(const CVWorldNode& node);
