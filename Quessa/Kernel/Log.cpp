#include "Quessa/Kernel/Log.h"

#include <cstdarg>
#include <cstdio>

void qkPrintf(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::vprintf(format, arguments);
    va_end(arguments);
}

void qkAlert(std::string_view text) {
    qkPrintf("qkAlert: %.*s", int(text.size()), text.data());
}
