#pragma once

#include "client/gui/texts/XTextMesh.h"

/// Reveals a text step by step, as if someone typed it. A paused game types on.
class XSimpleTypeEffect : public Component
{
    REGISTERED(XSimpleTypeEffect)

public:
    Ref<XGUI::XTextMesh> DialogContentText; ///< the one on the same object unless set
    float secondPerChar = 5;
    /// Coloured parts show in their colour from the first character on. Otherwise markup is typed like the rest.
    bool UseColorCode = false;
    Action<> onComplete; ///< in the frame after the last character

    /// The whole text.
    std::string Content() const;
    void setContent(const std::string& content);

    /// From the beginning.
    void Play(const std::string& content);
    void Play();
    /// Shows the rest at once.
    void Finish();
    bool isDone() const { return _curContent.size() >= m_content.size(); }

protected:
    void Update() override;

private:
    void Type();
    /// Of a coloured part that begins here; empty when the text ends before the tag does.
    std::u32string_view NextTag() const;
    void UpdateDialogText();

    std::u32string m_content;
    std::u32string _curContent;       ///< shown so far
    double _timeRecorder = 0;         ///< since the last step
    bool _colorChange = false;        ///< a coloured part is open
    bool m_onCompleteTrigger = false; ///< it types, and will tell when that is done
};
