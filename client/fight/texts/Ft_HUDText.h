#pragma once

#include "client/gui/messages/FloatingText.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/objects/State.h"
#include "engine/ui/CanvasGroup.h"

/// The object of one text.
class Ft_Text : public Component, public XGUI::FloatingText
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

    std::string belongKey;
    std::string m_path;  ///< of its template
    double poolTime = 0; ///< when it was parked
};

/// Style of texts that rise from fighters, such as damage. Its values come from content.
class Ft_HUDText : public Component, public XGUI::FloatStyle
{
    REGISTERED(Ft_HUDText)

public:
    std::string nName;
    std::string fontPrefabName;    ///< the texts' template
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
    /// Needed after `Hide`, and after its object was hidden.
    void Show() { isHide = false; }
    /// Parks all texts, and creates no more until `Show`.
    void CleanAll();

protected:
    void OnDisable() override { CleanAll(); }

private:
    Ft_Text* GetMTextObj();
    Ft_Text* Make(const std::string& path);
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
    void Create(const std::string& nName, const std::string& text, const std::string& combineID,
                float fontRatio, std::int32_t movement, const std::string& belone);
    bool autoDirection(const std::string& nName) const;
    void SetCamera(Camera* camera);
    /// Needed after `Hide`, and after the styles' objects were hidden.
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
