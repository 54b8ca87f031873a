#pragma once

#include "client/gui/texts/XTextMesh.h"
#include "client/world/displays/HUDTextGroup.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/objects/State.h"
#include "engine/ui/CanvasGroup.h"

/// The object of one text.
class Ft_Text : public Component
{
    REGISTERED(Ft_Text)

public:
    void setVisible(bool visible);
    void DoReset();
    RectTransform* Rparent() const;

protected:
    void OnCreate() override;

private:
    friend class Ft_HUDText;

    Ref<XGUI::XTextMesh> m_Text;
    Ref<CanvasGroup> layoutRoot;
    Ref<ClipPlayer> anim; ///< plays when it appears
    bool bVisible = true;

    Ref<Transform> tag_Transform; ///< over which it appears
    std::string belongKey;
    std::string m_path; ///< of its template
    Vector3 OrigPos{0};
    Vector3 offset{0};
    Vector2 countervail{0}; ///< how far it has come
    float movX = 1, movY = 1;
    float Yquickness = 0;
    double time = 0;     ///< when it appeared
    double poolTime = 0; ///< when it was parked
    RirUdero::HUDTextGroup::Direction movement = RirUdero::HUDTextGroup::Direction::Up;
};

/// One style of texts that rise from fighters: hits, cures. Values are content's.
class Ft_HUDText : public Component
{
    REGISTERED(Ft_HUDText)

public:
    std::string nName;
    std::string fontPrefabName; ///< the texts' template
    Curve speedCurve = Curve::Linear(0, 0, 3, 40); ///< by a text's age in seconds
    float floatSpeed = 20;
    bool fllowTarget = true; ///< stays over the fighter, not where it began
    Vector3 Offset{0};       ///< it begins anywhere between the two
    Vector3 OffsetB{0};
    float FadeDelayTime = 0;
    float FadeSpeed = 0; ///< hundredths a second
    std::int32_t fontSize = 50;
    float yAcceleration = 0;
    float yAccelerationScaleFactor = 0; ///< a second
    float offSetmovX = 1;               ///< faster by any factor up to it
    float offSetmovY = 1;
    std::int32_t destroyTime = 30; ///< seconds that parked texts are kept
    bool AutoDirection = true;     ///< for the scripts

    /// The main one, unless set.
    Camera* SceneCamera();
    void setSceneCamera(Camera* camera) { MCamera = camera; }

    void Create(const std::string& text, Transform* trans, float fontRatio, std::int32_t movement,
                const std::string& belone);
    void UpdateEx(float deltaTime, float time);
    void UpdatePool(float deltaTime, float time);
    void Hide() { CleanAll(); }
    void Show() { isHide = false; }
    /// Parks all texts, and shows none until `Show`.
    void CleanAll();

protected:
    void OnDisable() override { CleanAll(); }

private:
    Ft_Text* GetMTextObj();
    void DeathOne(Ft_Text& text);
    /// False once it is over.
    bool Move(Ft_Text& text, float deltaTime, float time, const Camera& eye);

    Ref<Camera> MCamera;
    std::vector<Ref<Ft_Text>> texts;
    std::vector<Ref<Ft_Text>> loopPool;
    bool isHide = false;
};

/// Shows texts of all styles that lie below it.
class Ft_HUDTextManager : public Component
{
    REGISTERED(Ft_HUDTextManager)

public:
    static inline State<Ref<Ft_HUDTextManager>> instance;

    bool isEnable = true;

    /// Over the fighter with that id.
    void Create(const std::string& nName, const std::string& text, const std::string& combineID, float fontRatio,
                std::int32_t movement, const std::string& belone);
    bool autoDirection(const std::string& nName) const;
    void SetCamera(Camera* camera);
    void Show();
    void Hide();
    void UpdateEx(float deltaTime, float time);
    const std::vector<Ref<Ft_HUDText>>& totalHUDTexts() const { return m_totalHUDTexts; }

protected:
    void Start() override;

private:
    Ft_HUDText* Find(const std::string& nName) const;

    std::vector<Ref<Ft_HUDText>> m_totalHUDTexts;
};
