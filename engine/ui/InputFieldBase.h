#pragma once

#include "engine/device/TextField.h"
#include "engine/objects/Event.h"
#include "engine/ui/Selectable.h"

/// Base of the plain and the text-mesh input field. Gets keyboard input while it is selected.
class InputFieldBase : public Selectable, public PointerClickHandler, public SubmitHandler, private TextField
{
    REGISTERED(InputFieldBase)

public:
    const std::string& text() const { return m_text; }
    /// Notifies the listeners if the text changes.
    void setText(const std::string& text) { Change(text, true); }
    void SetTextWithoutNotify(const std::string& text) { Change(text, false); }

    /// Visible while the text is empty.
    Ref<Graphic> placeholder;
    int characterLimit = 0; ///< 0 for no limit
    bool multiLine = false; ///< accepts line feeds; otherwise the return key ends the input
    bool readOnly = false;
    /// Whether asterisks replace the text.
    bool isPassword() const { return m_isPassword; }
    void setIsPassword(bool password);

    Ref<Event<std::string /*text*/>> onValueChanged = New<Event<std::string>>();
    Ref<Event<std::string /*text*/>> onEndEdit = New<Event<std::string>>();

    bool isFocused() const { return m_focused; }
    void ActivateInputField();
    void DeactivateInputField();
    /// Character index.
    int caretPosition() const { return m_caret; }
    void setCaretPosition(int position);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent&) override {}
    void OnSubmit(PointerEvent&) override { ActivateInputField(); }
    void OnSelect(PointerEvent& event) override;
    void OnDeselect(PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

    virtual Graphic* textGraphic() const = 0;
    virtual void ShowText(const std::string& text) = 0;
    /// Whether the text graphic breaks lines at its width.
    virtual bool wraps() const = 0;
    virtual void StopWrapping() = 0;
    virtual void GetPens(std::vector<Vector2>& pens) const = 0;
    virtual float lineHeight() const = 0;

private:
    void OnTyped(std::string_view text) override;
    void OnComposition(std::string_view text) override;
    void OnKey(Key key) override;
    Rect caretOnScreen() const override;

    void Focus();
    void Change(const std::string& text, bool notify, std::optional<int> caret = {});
    void Insert(std::string_view text);
    void Erase(int first, int count);
    /// Nearest place from there on, or back, that does not lie inside what players see as one character.
    int Border(int place, bool forward) const;
    void MoveByLine(int direction); ///< 1 is down
    void Show();
    std::pair<int, int> VisiblePart();
    std::pair<int, int> VisibleCharacters(int caret, float width) const;
    std::pair<int, int> VisibleLines(int caret, int lines) const;
    void ShowCaret();
    int CharacterAt(Vector2 local);
    void EndByKey();

    std::string m_text;
    std::string m_composition; ///< text of the input method, not confirmed yet; shown at the caret
    std::string m_before;      ///< text when the input began
    int m_caret = 0;
    std::optional<float> m_column; ///< from which it moves up and down, also past shorter lines
    bool m_isPassword = false;
    bool m_focused = false;
    bool m_wantsFocus = false; ///< focus was requested while it was hidden
    double m_caretSince = 0;   ///< start of the blinking, which begins visible after each movement
    Ref<Graphic> m_caretGraphic;
    int m_firstShown = 0; ///< index of the first visible character, when the text is too long
    Vector2 m_room{0};    ///< size of the text's rectangle when it was last updated
    std::vector<Vector2> m_pens;
};
