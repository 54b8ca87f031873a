#pragma once

#include "engine/device/Mobile.h"
#include "engine/objects/Action.h"

namespace Assets::Scripts::Utility
{

class AlertDialog;

/// The phone's side of a button: calls the function with the dialog and the button's number, on the main thread.
class DialogOnClickListener : public Counted
{
    REGISTERED(DialogOnClickListener)

public:
    using OnClick = Action<AlertDialog*, std::int32_t>;

    explicit DialogOnClickListener(OnClick onClick = {}) : onClickDelegate(std::move(onClick)) {}

    OnClick onClickDelegate;
    /// What the phone gets. It keeps the listener alive.
    Mobile MakeProxy(AlertDialog& dialog);
};

/// The phone's own message box, for questions that come before the game has a screen. It stays until a button is
/// pressed. Each of its parts must be set, in any order, before `create`.
class AlertDialog : public Counted
{
    REGISTERED(AlertDialog)

public:
    AlertDialog();

    void setTitle(const std::string& title);
    void setMessage(const std::string& message);
    void setPositiveButton(const std::string& name, const Ref<DialogOnClickListener>& listener);
    void setNegativeButton(const std::string& name, const Ref<DialogOnClickListener>& listener);
    void create();
    /// Says in a toast what is missing, if anything is.
    void show();

private:
    friend class DialogOnClickListener;

    void SetButton(const char* operation, const std::string& name,
                   const Ref<DialogOnClickListener>& listener);

    Mobile activity;
    Mobile builder; ///< the dialog once that is created
    bool isTitleSet = false;
    bool isMessageSet = false;
    bool isPositiveButtonSet = false;
    bool isNegativeButtonSet = false;
    bool isCreated = false;
    Ref<AlertDialog> m_shown; ///< itself, until a button is pressed
};

} // namespace Assets::Scripts::Utility
