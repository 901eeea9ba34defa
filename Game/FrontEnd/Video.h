// Where the movies of the disc lie: each is there for both kinds of television.
#pragma once

#include <string>

#include "Quessa/Display/Display.h"
#include "Quessa/Display/Movies/Movie.h"

inline std::string CGetVideoPath(std::string_view name) {
    return "Videos/" + std::string(name) + (qdGetRefreshRate() == 50 ? "_p.thp" : "_n.thp");
}
