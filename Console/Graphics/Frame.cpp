#include "Console/Graphics/Frame.h"

#include <algorithm>

namespace Console {

Frame& GetFrame() {
    static Frame frame;
    return frame;
}

Rectangle Intersect(const Rectangle& a, const Rectangle& b) {
    int left = std::max(a.m_iX, b.m_iX), top = std::max(a.m_iY, b.m_iY);
    int right = std::min(a.m_iX + a.m_iWidth, b.m_iX + b.m_iWidth);
    int bottom = std::min(a.m_iY + a.m_iHeight, b.m_iY + b.m_iHeight);
    return {left, top, std::max(0, right - left), std::max(0, bottom - top)};
}

Rectangle Unite(const Rectangle& a, const Rectangle& b) {
    int left = std::min(a.m_iX, b.m_iX), top = std::min(a.m_iY, b.m_iY);
    return {left, top, std::max(a.m_iX + a.m_iWidth, b.m_iX + b.m_iWidth) - left,
            std::max(a.m_iY + a.m_iHeight, b.m_iY + b.m_iHeight) - top};
}

}  // namespace Console
