/*
 * Builds Android's own alert through Mobile: each setter calls the Java builder, keeps the object
 * that comes back and raises a flag. create replaces the builder with the finished dialog, so the
 * setters belong before it and show after it. show goes ahead only when all five flags are up, and
 * then the object holds a reference to itself until a button's onClick releases it and calls the
 * listener's delegate.
 */
#include "client/platform/AlertDialog.h"

#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(Assets::Scripts::Utility::DialogOnClickListener, Counted)
{
    c.Constructor<DialogOnClickListener::OnClick>({nullptr});
    c.Callback<&DialogOnClickListener::onClickDelegate>("onClickDelegate");
}

REGISTER(Assets::Scripts::Utility::AlertDialog, Counted)
{
    c.Constructor<>();
    c.Operation<&AlertDialog::setTitle>("setTitle");
    c.Operation<&AlertDialog::setMessage>("setMessage");
    c.Operation<&AlertDialog::setPositiveButton>("setPositiveButton");
    c.Operation<&AlertDialog::setNegativeButton>("setNegativeButton");
    c.Operation<&AlertDialog::create>("create");
    c.Operation<&AlertDialog::show>("show");
}

namespace Assets::Scripts::Utility
{

Mobile DialogOnClickListener::MakeProxy(AlertDialog& dialog)
{
    // The dialog is held weakly because its builder is given this proxy. A strong reference would
    // tie the two together and keep both alive.
    return Mobile::Listener("android.content.DialogInterface$OnClickListener",
                            [self = Ref(this), shown = Weak<AlertDialog>(&dialog)](
                                const std::string& operation, const std::vector<MobileValue>& arguments)
                            {
                                if (operation != "onClick")
                                    return;
                                // m_shown may be the last reference to the dialog, so this local
                                // one keeps it alive until the delegate has returned.
                                const Ref<AlertDialog> pressed = shown.Lock();
                                if (pressed)
                                    pressed->m_shown = nullptr;
                                // Android passes the dialog first and the button second: -1 for
                                // the positive button, -2 for the negative one.
                                self->onClickDelegate(pressed, std::get<std::int32_t>(arguments.at(1)));
                            });
}

AlertDialog::AlertDialog()
    : activity(Mobile::currentActivity())
    , builder(Mobile("android.app.AlertDialog$Builder").New(activity))
{
    // The back key must not dismiss the dialog, since only a button press releases m_shown.
    builder = builder.Call<Mobile>("setCancelable", false);
}

void AlertDialog::setTitle(const std::string& title)
{
    builder = builder.Call<Mobile>("setTitle", title);
    isTitleSet = true;
}

void AlertDialog::setMessage(const std::string& message)
{
    builder = builder.Call<Mobile>("setMessage", message);
    isMessageSet = true;
}

void AlertDialog::SetButton(const char* operation, const std::string& name,
                            const Ref<DialogOnClickListener>& listener)
{
    // Without a listener the button gets an empty Mobile, yet its flag is still raised by the
    // caller.
    builder = builder.Call<Mobile>(operation, name, listener ? listener->MakeProxy(*this) : Mobile());
}

void AlertDialog::setPositiveButton(const std::string& name, const Ref<DialogOnClickListener>& listener)
{
    SetButton("setPositiveButton", name, listener);
    isPositiveButtonSet = true;
}

void AlertDialog::setNegativeButton(const std::string& name, const Ref<DialogOnClickListener>& listener)
{
    SetButton("setNegativeButton", name, listener);
    isNegativeButtonSet = true;
}

void AlertDialog::create()
{
    builder = builder.Call<Mobile>("create");
    isCreated = true;
}

void AlertDialog::show()
{
    // Only the first missing part is reported, in this order. With just the title set, the toast
    // names isMessageSet and nothing after it.
    const std::pair<const char*, bool> steps[] = {{"isTitleSet=", isTitleSet},
                                                  {"isMessageSet=", isMessageSet},
                                                  {"isPositiveButtonSet=", isPositiveButtonSet},
                                                  {"isNegativeButtonSet=", isNegativeButtonSet},
                                                  {"isCreated=", isCreated}};
    for (const auto& [name, isSet] : steps)
        if (!isSet)
        {
            const std::string text = name + ToText(false);
            Log::Info(text);
            Mobile toast("android.widget.Toast");
            toast.Call<Mobile>("makeText", activity, text, toast.Get<std::int32_t>("LENGTH_SHORT"))
                .Call("show");
            return;
        }
    // Set before the call, so that the dialog outlives a caller who drops his own reference while
    // it is on the screen.
    m_shown = this;
    builder.Call("show");
}

} // namespace Assets::Scripts::Utility
