#pragma once

#include "client/gui/texts/XTextMesh.h"

/// Shows a text character by character. Continues while the game is paused.
class XSimpleTypeEffect : public Component
{
    REGISTERED(XSimpleTypeEffect)

public:
    Ref<XGUI::XTextMesh> DialogContentText; ///< by default the one on the same object
    float secondPerChar = 5;
    /// Whether coloured parts have their colour from the first character on. Otherwise markup is typed like other
    /// text.
    bool UseColorCode = false;
    Action<> onComplete; ///< called in the frame after the last character

    /// Complete text.
    std::string Content() const;
    void setContent(const std::string& content);

    /// Starts with a new text.
    void Play(const std::string& content);
    void Play();
    /// Shows the rest at once.
    void Finish();
    bool isDone() const { return _curContent.size() >= m_content.size(); }

protected:
    void Update() override;

private:
    void Type();
    /// Tag at the start of a coloured part; empty when the text ends inside the tag.
    std::u32string_view NextTag() const;
    void UpdateDialogText();

    std::u32string m_content;
    std::u32string _curContent;       ///< visible part
    double _timeRecorder = 0;         ///< since the last character
    bool _colorChange = false;        ///< whether a coloured part is open
    bool m_onCompleteTrigger = false; ///< whether completion is still to be reported
};
