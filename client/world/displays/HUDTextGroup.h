#pragma once

#include "client/gui/messages/FloatingText.h"
#include "client/gui/texts/XTextMesh.h"

namespace RirUdero
{

class HUDTextObject;

/// Pool of floating texts. Unused texts are hidden.
class HUDFloatRoot : public Component
{
    REGISTERED(HUDFloatRoot)

public:
    Ref<Transform> actives; ///< parent of new texts
    Ref<SceneObject> defaultSource;

    Ref<HUDTextObject> GetTextObject();
    void RecycleTextObject(const Ref<HUDTextObject>& text);

private:
    Ref<HUDTextObject> MakeTextObject() const;

    std::vector<Ref<HUDTextObject>> m_AllTextObjectPool;
};

/// Remains in templates from trying out texts; does nothing.
class HUDFloatRootTest : public Component
{
    REGISTERED(HUDFloatRootTest)
};

} // namespace RirUdero

/// Texts of one style that rise from entities, such as damage, with their movement, growth and fading.
class HUDTextGroup : public Component, public XGUI::FloatStyle
{
    REGISTERED(HUDTextGroup)

public:
    using Direction = XGUI::FloatDirection;

    // Curves over the text's age in seconds
    Curve scaleCurve = Curve::Linear(0, 1, 1, 1);
    Curve xOffsetCurve = Curve::Linear(0, 0, 1, 0); ///< sideways movement in each frame

    bool autoDirection = true; ///< moves towards the nearer edge of the screen
    Direction direction = Direction::Up;
    Color fontColor = c_white;
    Color fontColor2{0, 0, 0, 1};             ///< lower colour; black for `fontColor`
    Ref<RirUdero::HUDFloatRoot> hudFloatRoot; ///< the one among the parents by default
    Ref<TextMeshSprites> SpriteAsset;
    // Used by the scripts
    std::int32_t destroyTime = 30;
    std::string className;

    void Create(const std::string& text, Transform* anchor, float fontRatio, std::int32_t cameraIdx);
    void XUpdate(float deltaTime, float time);

protected:
    void OnCreate() override;

private:
    /// Returns false once the text has faded.
    bool Move(RirUdero::HUDTextObject& text, float deltaTime, float time);
    void Step(RirUdero::HUDTextObject& text, Vector2 place, float speed, float aside, Vector3& offset) const;

    std::vector<Ref<RirUdero::HUDTextObject>> m_ActivedList;
};

namespace RirUdero
{

/// Floating text.
class HUDTextObject : public Counted, public XGUI::FloatingText
{
public:
    explicit HUDTextObject(SceneObject* instance);

    Ref<XGUI::XTextMesh> text;
    std::int32_t cameraIdx = 0;
};

} // namespace RirUdero
