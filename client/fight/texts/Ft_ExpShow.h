#pragma once

#include "client/gui/images/GradientEffect.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/ui/CanvasGroup.h"

/// Text of the column.
class Ft_ExpText : public Component
{
    REGISTERED(Ft_ExpText)

public:
    std::string text() const { return m_Text ? m_Text->text() : std::string(); }
    void setText(const std::string& text);
    // "#" and hex digits.
    void setTopColor(const std::string& html);
    void setBottomColor(const std::string& html);
    void setVisible(bool visible);
    void DoReset();
    void SetAlpha(float dic) { setAlpha(alpha() - dic); }

    Vector2 place() const { return m_rect ? m_rect->anchoredPosition() : Vector2(0); }
    void Raise(float by) { Place(place() + Vector2(0, by)); }
    float alpha() const { return canvasGroup ? canvasGroup->alpha : 0; }
    void setAlpha(float alpha);

    double poolTime = 0; ///< when it was parked

protected:
    void OnCreate() override;

private:
    void Place(Vector2 at);

    Ref<XGUI::XTextMesh> m_Text;
    Ref<RectTransform> m_rect;
    Ref<GradientEffect> m_gradientEffect;
    Ref<ClipPlayer> anim; ///< plays when it appears
    Ref<CanvasGroup> canvasGroup;
};

/// A column of short texts that rise one after the other, such as the experience that was gained.
class Ft_ExpShow : public Component
{
    REGISTERED(Ft_ExpShow)

public:
    Ref<Transform> m_textParent;
    Ref<SceneObject> m_template;
    float speed = 1;        ///< units a second; it follows from how many there are when one is asked for
    float alphaSpeed = 100; ///< hundredths a second
    float spdFactorFast = 160;
    float spdFactorNormal = 145;
    float spdFactorLow = 130;
    float gap = 30;        ///< at least between two
    float _resolution = 0; ///< factor of the speeds; 0 is 1

    void Create(const std::string& str, float Timegap, const std::string& topColor,
                const std::string& bottomColor);
    void UpdateSpeed();
    void Hide();
    void Show() { isHide = false; }
    void CleanAll();

protected:
    void Start() override;
    void Update() override;

private:
    struct WaitExp
    {
        std::string text, topColor, bottomColor;
        double time; ///< when it is due, and then when it was shown
        Ref<Ft_ExpText> m_expText;
    };

    Ft_ExpText* GetMTextObj();
    Ft_ExpText* Make();
    void DeathOne(Ft_ExpText& text);
    void ShowNext(double now);

    std::vector<WaitExp> texts; ///< shown, oldest first
    std::vector<WaitExp> Waittexts;
    std::vector<Ref<Ft_ExpText>> poolList;
    bool isHide = false;
};
