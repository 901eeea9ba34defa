// Precompiled for all tests.
#pragma once

#include <gtest/gtest.h>

#include "Console/Standard.h"
