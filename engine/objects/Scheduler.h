#pragma once

#include "engine/objects/Component.h"

/// Runs routines and delayed calls in their phases of the frame.
class Scheduler
{
public:
    static void Begin(Routine& routine, Component& host) { routine.Begin(&host); }
    static void Add(Ref<Routine> routine);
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
    static void Clear();
};
