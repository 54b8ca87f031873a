#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Curve.h"
#include "engine/objects/Math.h"
#include "engine/rendering/light/Environment.h"

class HighFog;

/// Fog that a story sets outright while it is there. The scene's own look takes over afterwards.
class XSRenderFog : public Component
{
    REGISTERED(XSRenderFog)

public:
    Color color{0, 0, 0, 0};
    float start = 0, end = 0;

protected:
    void Update() override;
    void OnDisable() override;

private:
    Ref<Environment> m_world; ///< of the scene whose fog it sets
};

/// Blends the fog of the world into a story's and back. Each pair is where it starts and ends.
class XSSceneFog : public Component
{
    REGISTERED(XSSceneFog)

public:
    Vector2 sysFog{0}, oldSysFog{0}, curSysFog{0};          ///< by distance
    Vector2 heightFog{0}, oldHeightFog{0}, curheightFog{0}; ///< by height
    bool isEnter = false;                                   ///< towards the story's
    Curve curve = Curve::Linear(0, 0, 1, 1);
    float totalTime = 2; ///< seconds

    void StartUpdate(bool enter, Vector2 sys, Vector2 height);

protected:
    void Start() override;
    void OnDisable() override;

private:
    static void Step(Component& self, float value);
    void Take();
    Vector2 fog() const { return {m_world->fogStart, m_world->fogEnd}; }
    Vector2 highFog() const;
    void Show(Vector2 sys, Vector2 height, float weight);

    Ref<Environment> m_world; ///< whose fog it blends, whichever scene is active by then
    Ref<HighFog> m_heightFog;
    bool m_isShown = false;           ///< some of its fog was there when the blend began
    Vector2 m_from{0}, m_fromHigh{0}; ///< fog at that time
};
