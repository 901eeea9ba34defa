/*
 * Works out rectangles around the middle of the screen and draws each as a strip of two triangles;
 * qdDrawPicture sets its texture just for the length of one qdDrawRectangle.
 */
#include "Quessa/Display/FlatPicture.h"

#include "Quessa/Display/Display.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/Textures/TextureStage.h"

// With y up, a screen of 640 by 480 gives left -320, top 240, right 320 and bottom -240.
qdEdges qdGetScreenEdges() {
    qdScreen screen = qdGetScreenSize();
    return qdEdgesAround(0, 0, float(screen.m_iWidth), float(screen.m_iHeight));
}

qdEdges qdEdgesAround(float x, float y, float width, float height) {
    return {x - width / 2, y + height / 2, x + width / 2, y - height / 2};
}

void qdDrawRectangle(const qdEdges& place, const qColour& colour, const qdEdges& part, float z) {
    // The corners zigzag because a strip joins each new corner to the two before it; in order
    // around the edge they would not fill the rectangle.
    const qdVertex2D corners[] = {{place.m_fLeft, place.m_fTop, z, colour, part.m_fLeft, part.m_fTop},
                                  {place.m_fLeft, place.m_fBottom, z, colour, part.m_fLeft, part.m_fBottom},
                                  {place.m_fRight, place.m_fTop, z, colour, part.m_fRight, part.m_fTop},
                                  {place.m_fRight, place.m_fBottom, z, colour, part.m_fRight, part.m_fBottom}};
    qdDrawPrimitive(QPRIM_TRISTRIP, corners);
}

void qdDrawPicture(qdTexture* texture, const qdEdges& place, const qColour& colour, const qdEdges& part) {
    qdSetTexture(0, texture);
    qdDrawRectangle(place, colour, part);
    qdSetTexture(0, nullptr);
}
