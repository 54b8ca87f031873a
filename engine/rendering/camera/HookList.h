#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Log.h"

/// All hooks of one kind, in the order of their creation. They are added by their constructor, so that their
/// classes need not register anything.
template <class Hook>
class HookList
{
public:
    static void Join(Hook* hook) { All().push_back(hook); }
    static void Leave(Hook* hook)
    {
        // During iteration the indices must stay.
        std::replace(All().begin(), All().end(), hook, static_cast<Hook*>(nullptr));
        if (!s_walking)
            std::erase(All(), nullptr);
    }

    /// Calls each hook that is an enabled component on an active object. The list may change meanwhile.
    template <class Call>
    static void Run(Call&& call)
    {
        ++s_walking;
        for (std::size_t i = 0, count = All().size(); i < count; ++i)
            if (auto* component = dynamic_cast<Component*>(All()[i]);
                component && component->isActiveAndEnabled())
                Log::Guard([&] { call(*All()[i]); });
        if (--s_walking == 0)
            std::erase(All(), nullptr);
    }

private:
    /// Never destroyed, since hooks may outlive main.
    static std::vector<Hook*>& All()
    {
        static auto& s_hooks = *new std::vector<Hook*>;
        return s_hooks;
    }
    static inline int s_walking = 0;
};
