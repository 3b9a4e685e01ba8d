// Who releases a DirectX interface.
#pragma once

#include <memory>

#include "platform/types.h"

struct InterfaceReleaser {
    template <class Interface>
    void operator()(Interface* object) const {
        object->Release();
    }
};

// Owns one reference.
template <class Interface>
using InterfacePtr = std::unique_ptr<Interface, InterfaceReleaser>;

// Another interface of the same object; null when it has none. `result` is the reason.
template <class Interface>
InterfacePtr<Interface> QueryInterfaceOf(IUnknown& object, const IID& iid, HRESULT& result) {
    void* found = nullptr;
    result = object.QueryInterface(iid, &found);
    return InterfacePtr<Interface>(SUCCEEDED(result) ? static_cast<Interface*>(found) : nullptr);
}

template <class Interface>
InterfacePtr<Interface> QueryInterfaceOf(IUnknown& object, const IID& iid) {
    HRESULT ignored;
    return QueryInterfaceOf<Interface>(object, iid, ignored);
}

// For the interfaces that a raw pointer owns: releases one, if there is one, and forgets it.
template <class Interface>
void ReleaseInterface(Interface*& object) {
    if (object) {
        object->Release();
        object = nullptr;
    }
}
