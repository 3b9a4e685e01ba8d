// What the layer's interface objects share: counting references and looking interfaces up.
#pragma once

#include <atomic>

#include "platform/types.h"

namespace plat {

// Lives from `new`, with one reference, to the last Release.
template <class Interface>
class ComObject : public Interface {
public:
    HRESULT QueryInterface(const IID& iid, void** object) final {
        IUnknown* found = Find(iid);
        *object = found;
        if (!found) {
            return E_NOINTERFACE;
        }
        found->AddRef();
        return S_OK;
    }
    ULONG AddRef() final { return ++references; }
    ULONG Release() final {
        const ULONG left = --references;
        if (left == 0) {
            delete this;
        }
        return left;
    }

protected:
    ComObject() = default;
    virtual ~ComObject() = default;
    ComObject(const ComObject&) = delete;
    ComObject& operator=(const ComObject&) = delete;

    // The object that answers to this interface, or null.
    virtual IUnknown* Find(const IID& iid) = 0;

private:
    std::atomic<ULONG> references{1};
};

}  // namespace plat
