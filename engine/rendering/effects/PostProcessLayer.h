#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/rendering/effects/PostEffectSettings.h"
#include "engine/rendering/effects/PostProcessResources.h"
#include "engine/rendering/textures/RenderTexture.h"

class Camera;

/// What an effect works with.
struct PostProcessContext
{
    Camera& camera;
    RenderTexture& source;
    RenderTexture* destination; ///< none is the screen
    PostProcessResources* resources;
};

/// Draws one effect; called once for each picture of a camera in which the effect is enabled.
using PostEffect = std::function<void(const PostEffectSettings& settings, PostProcessContext& context)>;

/// Gives the pictures of the camera beside it the effects that the volumes ask for.
class PostProcessLayer : public Component
{
    REGISTERED(PostProcessLayer)

public:
    int volumeMask = 1;
    Ref<PostProcessResources> resources;
    bool keepsAlpha = false; ///< what was clear stays so; else a texture gets an opaque picture

    /// Makes an effect known by the class of its settings. They are drawn in the order added, the built-in ones
    /// first.
    static void AddEffect(const Class& settings, PostEffect effect);

    /// Finds out what the volumes want for the next picture; gives the number of enabled effects.
    std::size_t Prepare();
    void Render(std::size_t index, Camera& camera, RenderTexture& source, RenderTexture* destination);

private:
    struct Merged
    {
        Ref<PostEffectSettings> settings;
        const PostEffect* draw;
    };
    std::vector<Merged> m_merged; ///< one for each known effect, used again for each picture
    std::vector<std::size_t> m_enabled;
};
