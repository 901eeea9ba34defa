/*
 * Holds the one frame buffer, made at the first call.
 */
#include "Console/Graphics/Frame.h"

namespace Console {

Frame& GetFrame() {
    static Frame frame;
    return frame;
}

}  // namespace Console
