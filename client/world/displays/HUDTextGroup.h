#pragma once

#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/Curve.h"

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
    void RecycleTextObject(Ref<HUDTextObject> text);

private:
    std::vector<Ref<HUDTextObject>> m_AllTextObjectPool;
};

/// Texts of one style that rise from entities, such as damage: how they move, grow and fade.
class HUDTextGroup : public Component
{
    REGISTERED(HUDTextGroup)

public:
    enum class Direction : std::int32_t
    {
        Up = 1,
        Down = 2,
        Left = 3,
        Right = 4,
        LeftUp = 5,
        RightUp = 6,
        LeftDown = 7,
        RightDown = 8
    };

    // By the text's age in seconds.
    Curve speedCurve = Curve::Linear(0, 0, 3, 40);
    Curve scaleCurve = Curve::Linear(0, 1, 1, 1);
    Curve xOffsetCurve = Curve::Linear(0, 0, 1, 0); ///< steps aside, in each frame

    bool fllowTarget = true; ///< stays over the entity, not where it began
    Vector3 offsetS{0};      ///< it begins anywhere between the two
    Vector3 offsetE{0};
    float fadeDelayTime = 0;
    float fadeSpeed = 0; ///< hundredths a second
    float floatSpeed = 20;
    bool autoDirection = true; ///< to the outer side of the screen
    Direction direction = Direction::Up;
    /// To the right and up: 1, -1 or 0.
    static Vector2 WayOf(Direction direction);
    std::int32_t fontSize = 50;
    Color fontColor = c_white;
    Color fontColor2{0, 0, 0, 1}; ///< below; black for the same as above
    float yAcceleration = 0;
    float yAccelerationScaleFactor = 0; ///< a second
    float offSetmovX = 1;               ///< faster by any factor up to it
    float offSetmovY = 1;
    Ref<HUDFloatRoot> hudFloatRoot; ///< the one above it, unless set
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
    bool Move(HUDTextObject& text, float deltaTime, float time);
    Vector2 Step(HUDTextObject& text, Vector2 place, float speed, float aside, Vector3& offset) const;

    std::vector<Ref<HUDTextObject>> m_ActivedList;
};

/// One text.
class HUDTextObject : public Counted
{
public:
    explicit HUDTextObject(SceneObject* instance);

    Ref<XGUI::XTextMesh> text;
    Ref<Transform> fllowTarget;
    Vector3 startPos{0};
    Vector3 offset{0};
    Vector2 countervail{0}; ///< how far it has come
    float movX = 1, movY = 1;
    float yquickness = 0, yquicknessScaleFactor = 0;
    float startTime = 0;
    std::int32_t cameraIdx = 0;
    HUDTextGroup::Direction direction = HUDTextGroup::Direction::Up;
};

} // namespace RirUdero

ENUMERATION(RirUdero::HUDTextGroup::Direction)
