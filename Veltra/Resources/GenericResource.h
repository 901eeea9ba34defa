// A resource that is one of the platform's, and nothing more: a texture, a font, a splash, a collision mesh.
#pragma once

#include "Quessa/Kernel/Resources.h"
#include "Veltra/Resources/Resource.h"

template <class T>
class CVGenericResource : public CVResource {
public:
    using CVResource::CVResource;

    // Null while it is not loaded.
    T* Get() const { return m_pxData; }

    // One of the same name, which isn't requested yet.
    Ref<CVGenericResource> Clone() const { return new CVGenericResource(GetType(), GetPackage(), GetId()); }

protected:
    bool Load(const qkPackage& package) override {
        m_pxData = qkFindResource<T>(qkResourceKind(GetType()), GetId(), &package, qkAnyUserTag, true);
        return m_pxData;
    }
    void Unload() override { m_pxData = nullptr; }

private:
    T* m_pxData = nullptr;
};
