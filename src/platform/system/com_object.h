// What the layer's interface objects share: counting references and looking interfaces up.
#pragma once

#include <atomic>
#include <utility>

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

// An interface that is a part of another object and shares its references.
template <class Interface>
class ComPart : public Interface {
public:
    explicit ComPart(IUnknown& whole) : owner(whole) {}
    ComPart(const ComPart&) = delete;
    ComPart& operator=(const ComPart&) = delete;

    HRESULT QueryInterface(const IID& iid, void** object) final { return owner.QueryInterface(iid, object); }
    ULONG AddRef() final { return owner.AddRef(); }
    ULONG Release() final { return owner.Release(); }

private:
    IUnknown& owner;
};

// A reference that its holder gives back at the end.
template <class Object>
class ComRef {
public:
    ComRef() = default;
    explicit ComRef(Object* added) : object(added) {
        if (object) {
            object->AddRef();
        }
    }
    ComRef(ComRef&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    ComRef& operator=(ComRef other) noexcept {
        std::swap(object, other.object);
        return *this;
    }
    ~ComRef() {
        if (object) {
            object->Release();
        }
    }
    // Takes over the reference that a new object is born with.
    static ComRef Own(Object* created) {
        ComRef owned;
        owned.object = created;
        return owned;
    }
    Object* Get() const { return object; }
    Object* operator->() const { return object; }
    Object& operator*() const { return *object; }
    explicit operator bool() const { return object; }

private:
    Object* object = nullptr;
};

}  // namespace plat
