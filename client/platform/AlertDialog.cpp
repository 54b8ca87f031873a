#include "client/platform/AlertDialog.h"

#include "engine/io/Text.h"
#include "engine/objects/Log.h"

namespace Assets::Scripts::Utility
{

Mobile DialogOnClickListener(Action<std::int32_t> onClickDelegate)
{
    return Mobile::Listener(
        "android.content.DialogInterface$OnClickListener",
        [onClickDelegate](const std::string& operation, const std::vector<MobileValue>& arguments)
        {
            if (operation == "onClick")
                onClickDelegate(std::get<std::int32_t>(arguments.at(1)));
        });
}

AlertDialog::AlertDialog(const Mobile& context)
    : activity(context)
    , builder(Mobile("android.app.AlertDialog$Builder").New(context))
{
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

void AlertDialog::setPositiveButton(const std::string& name, const Mobile& listener)
{
    builder = builder.Call<Mobile>("setPositiveButton", name, listener);
    isPositiveButtonSet = true;
}

void AlertDialog::setNegativeButton(const std::string& name, const Mobile& listener)
{
    builder = builder.Call<Mobile>("setNegativeButton", name, listener);
    isNegativeButtonSet = true;
}

void AlertDialog::create()
{
    builder = builder.Call<Mobile>("create");
    isCreated = true;
}

void AlertDialog::show()
{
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
    builder.Call("show");
}

} // namespace Assets::Scripts::Utility
