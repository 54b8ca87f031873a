/*
 * Appends each callback of a Tracer to one static log, as "name.Step ", then runs the hook set for
 * that step. Taken empties the log and gives it back without unwanted steps.
 */
#include "tests/engine/objects/Tracer.h"

#include "engine/objects/Register.h"

std::string Tracer::s_log;

REGISTER(Tracer, Component)
{
    c.Field<&Tracer::label>("label");
}

void Tracer::Trace(const char* step)
{
    s_log += (label.empty() ? name() : label) + "." + step + " ";
    // The hook is copied before the call, since it may change the map or destroy this tracer while
    // it runs.
    if (auto hook = on.find(step); hook != on.end())
        std::function<void(Tracer&)>(hook->second)(*this);
}

std::string TracerTest::Taken(std::initializer_list<std::string_view> without)
{
    std::istringstream log(std::exchange(Tracer::s_log, {}));
    std::string taken;
    // Entries are split at white space, so a name or label with a space in it would fall apart.
    for (std::string entry; log >> entry;)
        if (std::none_of(without.begin(), without.end(),
                         [&](std::string_view step) { return entry.ends_with(step); }))
            taken += (taken.empty() ? "" : " ") + entry;
    return taken;
}
