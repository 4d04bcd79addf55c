#pragma once

#include <utility>

#include "values/FadeClass.h"

/// A fade that an item or its list has for itself: its level or master, how far it is, when it goes on. It goes back to
/// its pool with its owner.
class OwnFade {
  public:
    OwnFade() = default;
    OwnFade(OwnFade&& other) noexcept : fade_(std::exchange(other.fade_, nullptr)) {}
    OwnFade& operator=(OwnFade&& other) noexcept {
        std::swap(fade_, other.fade_);
        return *this;
    }
    ~OwnFade() { Drop(); }

    /// The fade, resting at a value when it is new.
    FadeClass& Get(int restingValue) {
        if (fade_ == nullptr) {
            fade_ = fadePool->Allocate();
            fade_->RestAt(restingValue);
        }
        return *fade_;
    }
    /// Begins to run from 0 to 100000, also when it runs already.
    FadeClass& Begin(Handle item, int fadeMs, int delayMs = 0) {
        Get(0).RestAt(0);
        fade_->Start({.item = item, .endValue = 100000, .fadeMs = fadeMs, .delayMs = delayMs});
        return *fade_;
    }
    void Drop() {
        FadeClass* const fade = std::exchange(fade_, nullptr);
        if (fade != nullptr && fadePool != nullptr) fadePool->Remove(fade->handle);
    }

    FadeClass* get() const { return fade_; }
    FadeClass* operator->() const { return fade_; }
    explicit operator bool() const { return fade_ != nullptr; }

  private:
    FadeClass* fade_ = nullptr;
};
