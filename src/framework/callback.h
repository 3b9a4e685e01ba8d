// Functions to call later: the application's hooks, the scheduler's tasks, the input events.
#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>

// One function to call with `Args`. Whoever installs a callback keeps its own functor: a slot holds a clone.
template <class... Args>
class CallbackFunctor {
public:
    virtual ~CallbackFunctor() = default;
    virtual std::unique_ptr<CallbackFunctor> Clone() const = 0;
    virtual int32_t Call(Args... args) = 0;
};

// A functor over a plain function or a lambda. A function without a result gives 0.
template <class Function, class... Args>
class FunctionFunctor final : public CallbackFunctor<Args...> {
public:
    explicit FunctionFunctor(Function function) : function(std::move(function)) {}

    std::unique_ptr<CallbackFunctor<Args...>> Clone() const override {
        return std::make_unique<FunctionFunctor>(function);
    }

    int32_t Call(Args... args) override {
        if constexpr (std::is_void_v<std::invoke_result_t<Function&, Args...>>) {
            function(std::forward<Args>(args)...);
            return 0;
        } else {
            return function(std::forward<Args>(args)...);
        }
    }

private:
    Function function;
};

// The owning holder of one functor, or of none. Assign a function: `task.onTick = DrawFrame;`
template <class... Args>
class CallbackSlot {
public:
    CallbackSlot() = default;

    template <std::invocable<Args...> Function>
    CallbackSlot(Function function)
        : functor(std::make_unique<FunctionFunctor<Function, Args...>>(std::move(function))) {}

    CallbackSlot(const CallbackSlot& other) : functor(other.functor ? other.functor->Clone() : nullptr) {}
    CallbackSlot(CallbackSlot&&) noexcept = default;
    CallbackSlot& operator=(CallbackSlot other) noexcept {
        functor = std::move(other.functor);
        return *this;
    }

    explicit operator bool() const { return functor != nullptr; }

    // An empty slot does nothing and gives 0.
    int32_t Call(Args... args) const { return functor ? functor->Call(std::forward<Args>(args)...) : 0; }

private:
    std::unique_ptr<CallbackFunctor<Args...>> functor;
};
