#pragma once

#include "client/story/actors/XStoryAvatarPartNew.h"
#include "engine/animation/TimelinePlayer.h"
#include "engine/objects/Action.h"

/// A character that a story's timeline dresses. It loads nothing: its parts get instances of their templates.
class XStoryAvatarNew : public Counted
{
    REGISTERED(XStoryAvatarNew)

public:
    static constexpr std::int32_t c_body = 0;

    std::map<std::int32_t, Ref<XStoryAvatarPartNew>> avatarParts;
    Action<XStoryAvatarPartNew*> onPartComplete;
    Ref<Transform> mTransform; ///< its root
    std::int32_t layer = -1;   ///< of all its objects; -1 takes that of the root
    Ref<TimelinePlayer> director;

    /// The one that is there, or a new one.
    XStoryAvatarPartNew* AddPart(std::int32_t type);
    XStoryAvatarPartNew* GetPart(std::int32_t type) const;
    void SetPartDirty(std::int32_t type);
    void OnPartComplete(XStoryAvatarPartNew* part) { onPartComplete(part); }
    void Clear();
    std::int32_t CurrentLayer() const;

    // Materials. Other characters share them, so that changes go to the renderers' property blocks.

    void Material_SetMulityColors(Color color1, Color color2, Color color3);
    void Material_DisableMulityColors();
    void Material_SetHairColor(Color color);
    void Material_SetLightData(Vector3 lightDir, float lightPower, Color color); ///< degrees
    void Material_SetFresnel(Color color, float power, float width);

private:
    template <class F>
    void ForBlocks(F&& set);
};
