#pragma once

#include "engine/objects/Component.h"

/// Runs coroutines and delayed calls in their phases of the frame.
class Scheduler
{
public:
    static void Begin(Routine& routine, Component& host) { routine.Begin(&host); }
    static void Add(Ref<Routine> routine);
    /// Runs a function and remembers the routines that it begins, instead of those before.
    static void Watch(const std::function<void()>& act);
    /// The first error that has ended one of them.
    static const std::string& watchedError();
    static void StopRoutines(const Component& host);
    static void StopRoutines(const Component& host, std::string_view name);

    struct Call
    {
        Ref<Component> target;
        std::string operation;
        double due;
        double interval;
        bool unscaled;
    };
    static void Add(Call call);
    static void CancelCalls(const Component& target, std::string_view operation = {});
    static bool HasCall(const Component& target, std::string_view operation);

    static void RunFrame();
    static void RunFrameEnd();
    /// Whether a routine of the object, or of one below it, does.
    static bool WaitsForFrameEnd(const Object& object);
    static void Clear();
};
