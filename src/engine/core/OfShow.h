#pragma once

#include <list>
#include <type_traits>
#include <utility>

/// What belongs to the open show only: fields that name its objects, or that an operator sets while it plays. Closing a
/// show gives all of them back their first values, in one place (ResetStateOfShow), so that the next show finds the
/// program as if it had just started. A field is in such a struct or outlives the show on purpose.
///
///     struct SessionOfShow { Handle selectedCue; };
///     class SessionClass : public OfShow<SessionOfShow> { ... };  // session.selectedCue
///
/// Made, deleted and reset under the engine lock.
class ResetWithShow {
  protected:
    ResetWithShow() : place_(all_.insert(all_.end(), this)) {}
    ResetWithShow(const ResetWithShow&) : ResetWithShow() {}
    ResetWithShow& operator=(const ResetWithShow&) { return *this; }
    virtual ~ResetWithShow() { all_.erase(place_); }

  private:
    friend void ResetStateOfShow();
    virtual void Reset() = 0;

    static inline std::list<ResetWithShow*> all_;
    const std::list<ResetWithShow*>::iterator place_;
};

template <class State>
class OfShow : public State, ResetWithShow {
  public:
    OfShow() = default;
    OfShow& operator=(State state) {
        static_cast<State&>(*this) = std::move(state);
        return *this;
    }

  private:
    void Reset() override { *this = State{}; }
};

/// The same for a flag or a number.
template <class Value>
requires(!std::is_class_v<Value>) class OfShow<Value> : ResetWithShow {
  public:
    OfShow& operator=(Value value) {
        value_ = value;
        return *this;
    }
    operator Value() const { return value_; }

  private:
    void Reset() override { value_ = {}; }

    Value value_{};
};

inline void ResetStateOfShow() {
    for (ResetWithShow* state : ResetWithShow::all_) state->Reset();
}
