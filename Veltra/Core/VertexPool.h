// Vertices that are made anew in every frame. They share one buffer: each batch is drawn before the next one is made.
#pragma once

#include "Quessa/Display/VertexBuffer.h"

template <class Vertex>
class CVVertexPool {
public:
    // The buffer is empty. Whoever draws fills it.
    qdVertexBuffer<Vertex>& Alloc() {
        m_axBuffer.clear();
        m_iUsed = 0;
        return m_axBuffer;
    }

    // Draws that many, and the next time those behind them.
    void Commit(size_t count, qdPrimitiveType type) {
        qdDrawVertexBuffer(type, m_axBuffer, m_iUsed, count);
        m_iUsed += count;
    }

private:
    qdVertexBuffer<Vertex> m_axBuffer;
    size_t m_iUsed = 0;
};
