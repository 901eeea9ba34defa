// What somebody is told whose sources are wrong.
#pragma once

#include <exception>
#include <functional>
#include <string>

inline std::string GetError(const std::function<void()>& read) {
    try {
        read();
    } catch (const std::exception& error) {
        return error.what();
    }
    return "none";
}
