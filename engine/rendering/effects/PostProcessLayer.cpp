/*
 * Merges the settings of the active volumes for each known effect, then draws the effects that end
 * up enabled. `Prepare` has to run first: it fills `m_merged`, with one entry for each effect, and
 * `m_enabled`, with the positions of those to draw. `Render` then draws one of them by its number.
 * The list of effects and their defaults are shared by all layers.
 */
#include "engine/rendering/effects/PostProcessLayer.h"

#include "engine/objects/Invoke.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/effects/PostBloom.h"
#include "engine/rendering/effects/PostDepthOfField.h"
#include "engine/rendering/effects/PostProcessVolume.h"

REGISTER(PostProcessLayer, Component)
{
    c.Field<&PostProcessLayer::volumeMask>("volumeMask");
    c.Field<&PostProcessLayer::resources>("resources");
    c.Field<&PostProcessLayer::keepsAlpha>("keepsAlpha");
}

namespace
{
// The first two members are given at registration; `Prepare` fills in the others when it first
// needs them.
struct Known
{
    const Class* settings;
    PostEffect draw;
    Ref<PostEffectSettings> defaults;
    std::vector<const Property*> parameters;
};

// A deque, because `m_merged` keeps pointers to the `draw` members, and these must stay good when
// `AddEffect` appends. The enabled effects are numbered in the order of this list.
std::deque<Known>& Effects()
{
    static std::deque<Known> s_effects = []
    {
        std::deque<Known> builtIn;
        builtIn.push_back({&ClassOf<PostBloom>(), &PostBloom::Draw});
        builtIn.push_back({&ClassOf<PostDepthOfField>(), &PostDepthOfField::Draw});
        return builtIn;
    }();
    return s_effects;
}

Ref<PostEffectSettings> Make(const Class& settings)
{
    return Ref<PostEffectSettings>::Adopt(settings.Create()->handle());
}

/// Copies the parameters that the volume overrides, or all of them.
void Take(const Known& effect, PostEffectSettings& from, PostEffectSettings& to, bool all)
{
    for (const Property* parameter : effect.parameters)
    {
        // All kinds of parameters are records of a value and this mark.
        const Property* mark = parameter->type->classRecord().FindProperty("isOverridden");
        void* source = parameter->At(SelfOf(from));
        // Assigns the whole record, mark included. Marks are read only from the side that is
        // copied from.
        if (all || *static_cast<bool*>(mark->At(source)))
            parameter->type->Assign(parameter->At(SelfOf(to)), source);
    }
}
} // namespace

void PostProcessLayer::AddEffect(const Class& settings, PostEffect effect)
{
    Effects().push_back({&settings, std::move(effect)});
}

std::size_t PostProcessLayer::Prepare()
{
    static std::vector<PostProcessVolume*> s_volumes;
    s_volumes.clear();
    // A volume on layer 8 needs bit 256 in the mask. Sorting is by rising priority, with equals in
    // the order of `active()`: priorities 5, 1, 5 become 1, first 5, second 5, and the last one
    // wins.
    for (PostProcessVolume* volume : PostProcessVolume::active())
        if (volume->profileInForce() && volumeMask & static_cast<int>(1u << volume->sceneObject()->layer()))
            s_volumes.insert(std::upper_bound(s_volumes.begin(), s_volumes.end(), volume,
                                              [](auto* a, auto* b) { return a->priority < b->priority; }),
                             volume);

    m_enabled.clear();
    auto& effects = Effects();
    // The enabled list is already empty here, so nothing remains from an earlier call.
    if (s_volumes.empty())
        return 0;
    for (std::size_t i = 0; i < effects.size(); ++i)
    {
        Known& effect = effects[i];
        // Done once for each effect. Fields without a mark are left out, so `Take` can rely on
        // finding one.
        if (!effect.defaults)
        {
            effect.defaults = Make(*effect.settings);
            for (const Property* field : effect.settings->contentFields())
                if (field->type->kind == Kind::Record &&
                    field->type->classRecord().FindProperty("isOverridden"))
                    effect.parameters.push_back(field);
        }
        if (m_merged.size() <= i)
            m_merged.push_back({Make(*effect.settings), &effect.draw});
        PostEffectSettings& merged = *m_merged[i].settings;
        // Starting from the defaults each time removes what a volume set that no longer applies.
        // If a low volume overrides a threshold of 1 with 0.8 and a higher one leaves it alone,
        // 0.8 remains.
        Take(effect, *effect.defaults, merged, true);
        for (PostProcessVolume* volume : s_volumes)
            if (PostEffectSettings* own = volume->profileInForce()->Get(*effect.settings))
                Take(effect, *own, merged, false);
        // The built-in effects are off by default, so a volume must override `enabled` with true.
        if (merged.enabled.value)
            m_enabled.push_back(i);
    }
    return m_enabled.size();
}

void PostProcessLayer::Render(std::size_t index, Camera& camera, RenderTexture& source,
                              RenderTexture* destination)
{
    PostProcessContext context{camera, source, destination, resources};
    // `index` must be below the result of `Prepare`. If only the second effect is enabled,
    // `m_enabled` is {1}, and index 0 leads to `m_merged[1]`.
    const Merged& effect = m_merged[m_enabled[index]];
    (*effect.draw)(*effect.settings, context);
}
