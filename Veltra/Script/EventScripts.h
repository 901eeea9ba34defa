// Animations can carry scripts that run when they pass a frame: a step that sounds, a lamp that goes on.
#pragma once

// Call it before the first actor is loaded.
void CVStartEventScripts();
