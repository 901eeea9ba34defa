// An engine with no game on it.
#pragma once

#include "Veltra/Engine/Engine.h"

constexpr CVGameHooks NoGame{[](CVStartValues&) {}, [] {}, [] {}, [] {}, [] {}};
