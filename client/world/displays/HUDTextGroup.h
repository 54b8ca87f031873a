#pragma once

#include "client/gui/messages/FloatingText.h"
#include "client/gui/texts/XTextMesh.h"

namespace RirUdero
{

class HUDTextObject;

/// Floating texts that nobody needs now. They are kept out of sight and used again.
class HUDFloatRoot : public Component
{
    REGISTERED(HUDFloatRoot)

public:
    Ref<Transform> actives; ///< under which texts are made
    Ref<SceneObject> defaultSource;

    Ref<HUDTextObject> GetTextObject();
    void RecycleTextObject(const Ref<HUDTextObject>& text);

private:
    Ref<HUDTextObject> MakeTextObject() const;

    std::vector<Ref<HUDTextObject>> m_AllTextObjectPool;
};

/// Left in templates by those who tried out texts; does nothing.
class HUDFloatRootTest : public Component
{
    REGISTERED(HUDFloatRootTest)
};

} // namespace RirUdero

/// Texts of one style that rise from entities, such as damage: how they move, grow and fade.
class HUDTextGroup : public Component, public XGUI::FloatStyle
{
    REGISTERED(HUDTextGroup)

public:
    using Direction = XGUI::FloatDirection;

    // By the text's age in seconds.
    Curve scaleCurve = Curve::Linear(0, 1, 1, 1);
    Curve xOffsetCurve = Curve::Linear(0, 0, 1, 0); ///< steps aside, in each frame

    bool autoDirection = true; ///< to the outer side of the screen
    Direction direction = Direction::Up;
    Color fontColor = c_white;
    Color fontColor2{0, 0, 0, 1};             ///< below; black for the same as above
    Ref<RirUdero::HUDFloatRoot> hudFloatRoot; ///< the one above it, unless set
    Ref<TextMeshSprites> SpriteAsset;
    // For the scripts.
    std::int32_t destroyTime = 30;
    std::string className;

    void Create(const std::string& text, Transform* anchor, float fontRatio, std::int32_t cameraIdx);
    void XUpdate(float deltaTime, float time);

protected:
    void OnCreate() override;

private:
    /// False once it has faded.
    bool Move(RirUdero::HUDTextObject& text, float deltaTime, float time);
    void Step(RirUdero::HUDTextObject& text, Vector2 place, float speed, float aside, Vector3& offset) const;

    std::vector<Ref<RirUdero::HUDTextObject>> m_ActivedList;
};

namespace RirUdero
{

/// One text.
class HUDTextObject : public Counted, public XGUI::FloatingText
{
public:
    explicit HUDTextObject(SceneObject* instance);

    Ref<XGUI::XTextMesh> text;
    std::int32_t cameraIdx = 0;
};

} // namespace RirUdero
