#pragma once

struct qmVector;
class CVWorldNode;

qmVector CFindFace(const CVWorldNode& figure);  // where it is, as the figure sees it
