#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

// What a control tells those who listen to it: a step of its arrows, a scroll position, a chosen
// command. Listeners are called in the order in which they were added; one of them may delete the
// event or its owner.
template <typename T>
class TRV_Event {
public:
    using Listener = std::function<void(T)>;

    TRV_Event() = default;
    ~TRV_Event() { RemoveAllHandlers(); }
    TRV_Event(const TRV_Event&) = delete;
    TRV_Event& operator=(const TRV_Event&) = delete;

    void AddListener(Listener listener) {
        state_->listeners.push_back(std::make_shared<Listener>(std::move(listener)));
    }

    // The object must outlive the event's use.
    template <typename Object>
    void AddListener(Object& object, void (Object::*handler)(T)) {
        AddListener([&object, handler](T argument) { (object.*handler)(argument); });
    }

    // Answers whether listeners were called. An event that a listener fires again while it is being
    // called stays unheard.
    bool Fire(T argument) {
        const std::shared_ptr<State> state = state_;
        if (state->firing || !state->enabled || state->listeners.empty()) return false;
        state->firing = true;
        const std::size_t count = state->listeners.size();
        for (std::size_t index = 0; index < count && index < state->listeners.size(); ++index) {
            const std::shared_ptr<Listener> listener = state->listeners[index];
            (*listener)(argument);
        }
        state->firing = false;
        return true;
    }

    void RemoveAllHandlers() { state_->listeners.clear(); }
    void SetEnabled(bool enabled) { state_->enabled = enabled; }

private:
    struct State {
        bool firing = false;
        bool enabled = true;
        std::vector<std::shared_ptr<Listener>> listeners;
    };

    std::shared_ptr<State> state_ = std::make_shared<State>();
};
