// What a loader made of a file, as the kind that it should be; null if it is another one.
#pragma once

#include <memory>

#include "Quessa/Kernel/Resources.h"

template <class Kind>
std::unique_ptr<Kind> As(std::unique_ptr<qkResource> resource) {
    return std::unique_ptr<Kind>(dynamic_cast<Kind*>(resource.release()));
}
