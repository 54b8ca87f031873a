// The operating system's own classes of the simulated phone.

#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/SimulatedPhone.h"
#include "engine/device/Window.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Messages.h"

#include <unistd.h>

namespace
{
using Self = SimulatedObject;
using Arguments = MobileArguments;

// Reads an argument as exactly this type: a 32-bit integer is not accepted as a 64-bit one. A
// missing argument throws the same exception as a wrong type, which SimulatedObject::Call turns
// into a MobileError.
template <class T>
const T& At(Arguments arguments, std::size_t index)
{
    if (index >= arguments.size())
        throw std::bad_variant_access();
    return std::get<T>(arguments[index]);
}

std::shared_ptr<MobileObject> ObjectAt(Arguments arguments, std::size_t index)
{
    return At<std::shared_ptr<MobileObject>>(arguments, index);
}

/// Keeps its argument in a field and gives the object back, as builders do.
SimulatedClass::Operation Keep(std::string field)
{
    return [field = std::move(field)](Self& self, Arguments arguments) -> MobileValue
    {
        // Only the first argument is kept. Without one the field still exists, but is empty.
        self.fields[field] = arguments.empty() ? MobileValue() : arguments[0];
        // Needs an object that is owned by a shared pointer, as those from Make and New are.
        return self.shared_from_this();
    };
}

SimulatedClass::Operation Ignore()
{
    return [](Self&, Arguments) { return MobileValue(); };
}

std::int64_t MillisecondsNow()
{
    constexpr std::int64_t c_ticksUntil1970 = 621'355'968'000'000'000;
    // A millisecond has 10,000 ticks, so 20,000 ticks after the start of 1970 give 2.
    return (Clock::utcTicks() - c_ticksUntil1970) / 10'000;
}

std::string Join(const std::vector<std::string>& parts)
{
    std::string text;
    for (const std::string& part : parts)
        text += (text.empty() ? "" : ",") + part;
    return text;
}
} // namespace

void SimulatedPhone::AddActivity()
{
    // Kept as a member because windowBrightness reads it. getAttributes hands out this same
    // object, so a change to its fields shows at once and setAttributes has nothing left to do.
    m_windowAttributes = Make("android.view.WindowManager$LayoutParams");
    // Must be present and a float from the start, since windowBrightness reads the field without
    // checking for it.
    m_windowAttributes->fields["screenBrightness"] = -1.0f;
    std::shared_ptr<MobileObject> window = Make("android.view.Window");
    Class("android.view.Window").Returns("getAttributes", m_windowAttributes).On("setAttributes", Ignore());

    std::shared_ptr<SimulatedObject> application = Make("android.content.pm.ApplicationInfo");
    application->fields["targetSdkVersion"] = 30;

    // What is to run on the interface's thread is a listener, which runs at the next frame's start.
    auto run = [](Self&, Arguments arguments) { return ObjectAt(arguments, 0)->Call("run", {}); };
    // Visits to the settings are short.
    auto visit = [this](Self&, Arguments arguments) -> MobileValue
    {
        // The intent in argument 0 is not looked at. The request code in argument 1 goes back as
        // text, so 5 arrives as "5".
        Messages::Send(receiver, "onActivityResult", std::to_string(At<std::int32_t>(arguments, 1)));
        return {};
    };
    auto service = [this](Self&, Arguments arguments) -> MobileValue
    {
        // These names are the values of the fields CLIPBOARD_SERVICE and ALARM_SERVICE in
        // AddSystem and must match them. Other services give an empty result.
        const std::string& name = At<std::string>(arguments, 0);
        if (name == "clipboard")
            return Make("android.content.ClipboardManager");
        if (name == "alarm")
            return Make("android.app.AlarmManager");
        return {};
    };
    // Some objects made here belong to classes that get their operations only in later steps, such
    // as the package manager in AddPermissions. That works because an object refers to its class
    // instead of copying it. The activity is its own application context.
    Class(Mobile::c_playerClass)
        .On("getPackageName", [](Self&, Arguments) { return Device::facts.applicationIdentifier; })
        .On("getApplicationContext", [](Self& self, Arguments) { return self.shared_from_this(); })
        .Returns("getContentResolver", Make("android.content.ContentResolver"))
        .Returns("getPackageManager", Make("android.content.pm.PackageManager"))
        .Returns("getApplicationInfo", application)
        .Returns("getWindow", window)
        .On("getSystemService", service)
        .On("runOnUiThread", run)
        .On("startActivity",
            [this](Self&, Arguments) -> MobileValue
            {
                startsAgain = true; // the game opens nothing but itself
                return {};
            })
        .On("startActivityForResult", visit)
        .On("finish", Ignore())
        .Field("currentActivity", Make(Mobile::c_playerClass));
}

void SimulatedPhone::AddSystem()
{
    // The game passes these values to getSystemService, which compares them as text.
    Class("android.content.Context").Field("CLIPBOARD_SERVICE", "clipboard").Field("ALARM_SERVICE", "alarm");
    Class("android.content.ClipboardManager")
        .On("setText",
            [](Self&, Arguments arguments) -> MobileValue
            {
                Window::SetClipboard(At<std::string>(arguments, 0));
                return {};
            });
    Class("android.provider.Settings")
        .Field("ACTION_APPLICATION_DETAILS_SETTINGS", "android.settings.APPLICATION_DETAILS_SETTINGS");
    // Reads the member at each call, so a change to it takes effect at once. The arguments are
    // ignored: whatever setting is asked for, the brightness is the answer.
    Class("android.provider.Settings$System")
        .On("getInt", [this](Self&, Arguments) { return systemBrightness; });
    Class("android.os.Build$VERSION").Field("SDK_INT", 30);

    // The parts are dropped; the game gets an object without fields that it can pass on.
    Class("android.net.Uri").On("fromParts", [this](Self&, Arguments) { return Make("android.net.Uri"); });
    Class("android.content.Intent")
        .On("setData", Keep("data"))
        .On("setFlags", Keep("flags"))
        .On("addFlags", Keep("flags"))
        .Field("FLAG_ACTIVITY_CLEAR_TOP", 0x04000000);
    Class("android.app.PendingIntent")
        .On("getActivity", [this](Self&, Arguments) { return Make("android.app.PendingIntent"); });
    Class("android.app.AlarmManager")
        .Field("RTC", 1)
        .On("set",
            [this](Self&, Arguments arguments) -> MobileValue
            {
                // The time in argument 1 must be a 64-bit integer, otherwise the call fails with a
                // MobileError. The alarm's type and its pending intent are not looked at, as an
                // alarm is taken to launch the game itself.
                alarms.push_back(At<std::int64_t>(arguments, 1));
                startsAgain = true;
                return {};
            });

    // On the same scale as the times in alarms, and 64-bit as the alarm's set expects, so the game
    // can add a delay to it and pass the sum on.
    Class("java.lang.System").On("currentTimeMillis", [](Self&, Arguments) { return MillisecondsNow(); });
    // No thread is created: start calls the runnable that the constructor kept, on the caller's
    // thread. A thread made without a runnable holds an empty field, so its start fails with a
    // MobileError.
    Class("java.lang.Thread")
        .On("new", Keep("runnable"))
        .On("start", [](Self& self, Arguments)
            { return self.Field<std::shared_ptr<MobileObject>>("runnable")->Call("run", {}); });
    Class("android.os.Process")
        .Returns("myPid", std::int32_t(getpid()))
        .On("killProcess",
            [](Self&, Arguments arguments) -> MobileValue
            {
                // Other process numbers have no effect. The game's own, as given by myPid, ends it
                // through Application.
                if (At<std::int32_t>(arguments, 0) == getpid())
                    Application::End();
                return {};
            });
}

void SimulatedPhone::AddPermissions()
{
    // Looking up an unknown name adds it with the defaults, so it counts as not granted and gives
    // -1. The 0 must equal PERMISSION_GRANTED below.
    auto check = [this](const std::string& name) { return permissions[name].granted ? 0 : -1; };
    Class("android.content.pm.PackageManager")
        .Field("PERMISSION_GRANTED", 0)
        .On("getLaunchIntentForPackage", [this](Self&, Arguments) { return Make("android.content.Intent"); })
        .On("checkPermission",
            [check](Self&, Arguments arguments) { return check(At<std::string>(arguments, 0)); });
    // These operations take the activity first, so the permission's name is argument 1 here but
    // argument 0 in the package manager.
    Class("androidx.core.app.ActivityCompat")
        .On("checkSelfPermission",
            [check](Self&, Arguments arguments) { return check(At<std::string>(arguments, 1)); })
        .On("shouldShowRequestPermissionRationale",
            [this](Self&, Arguments arguments)
            {
                const Permission& permission = permissions[At<std::string>(arguments, 1)];
                // False before the first request, true after a refusal, and false again once the
                // player is not to be asked any more. The game can't tell the first case from the
                // last by this alone.
                return permission.refused && permission.askAgain;
            })
        .On("requestPermissions",
            [this](Self&, Arguments arguments) {
                return RequestPermissions(At<std::vector<std::string>>(arguments, 1),
                                          At<std::int32_t>(arguments, 2));
            });
}

MobileValue SimulatedPhone::RequestPermissions(const std::vector<std::string>& names, int code)
{
    std::vector<std::string> results;
    for (const std::string& name : names)
    {
        Permission& permission = permissions[name];
        // The first request asks even when askAgain is false. After a refusal it then no longer
        // does: setting playerGrants to true later changes nothing, and the result stays -1.
        bool asks = permission.askAgain || !permission.refused;
        // What was granted before stays granted, whatever playerGrants says now.
        permission.granted = permission.granted || (asks && permission.playerGrants);
        permission.refused = !permission.granted;
        results.push_back(permission.granted ? "0" : "-1");
    }
    // One message answers the whole request, with names and results in the same order. Code 7 for
    // A and B, of which only A is granted, gives "7|A,B|0,-1".
    Messages::Send(receiver, "onRequestPermissionsResult",
                   std::to_string(code) + "|" + Join(names) + "|" + Join(results));
    return {};
}

void SimulatedPhone::AddDialogs()
{
    Class("android.widget.Toast")
        .Field("LENGTH_SHORT", 0)
        .Field("LENGTH_LONG", 1)
        .On("makeText",
            [this](Self&, Arguments arguments) -> MobileValue
            {
                std::shared_ptr<SimulatedObject> toast = Make("android.widget.Toast");
                // Argument 0 is the context. The toast only remembers its text here; it joins the
                // list when it is shown, and once more each time it is shown again.
                toast->fields["text"] = At<std::string>(arguments, 1);
                return toast;
            })
        .On("show",
            [this](Self& self, Arguments) -> MobileValue
            {
                toasts.push_back(self.Field<std::string>("text"));
                return {};
            });

    auto button = [](const std::string& name)
    {
        // Stores the caption under the button's name and the listener under "on " and that name,
        // which is where show looks for them. A missing listener becomes an empty field.
        return [name](Self& self, Arguments arguments) -> MobileValue
        {
            self.fields[name] = At<std::string>(arguments, 0);
            self.fields["on " + name] = arguments.size() > 1 ? arguments[1] : MobileValue();
            return self.shared_from_this();
        };
    };
    auto create = [this](Self& self, Arguments) -> MobileValue
    {
        std::shared_ptr<SimulatedObject> dialog = Make("android.app.AlertDialog");
        // A copy, so changes to the builder after this do not reach the dialog.
        dialog->fields = self.fields;
        return dialog;
    };
    Class("android.app.AlertDialog$Builder")
        .On("setCancelable", Keep("cancelable"))
        .On("setTitle", Keep("title"))
        .On("setMessage", Keep("message"))
        .On("setPositiveButton", button("positive"))
        .On("setNegativeButton", button("negative"))
        .On("create", create);
    Class("android.app.AlertDialog")
        .On("show",
            [this](Self& self, Arguments) -> MobileValue
            {
                auto text = [&](const char* field)
                {
                    // The lookup adds a missing field as an empty one. That and a value which is
                    // not a string both give an empty text, so a dialog without a title or a
                    // second button can be shown too.
                    auto* found = std::get_if<std::string>(&self.fields[field]);
                    return found ? *found : std::string();
                };
                auto listener = [&](const char* field)
                {
                    // An empty field gives a null listener, for which Press just removes the
                    // alert.
                    auto* found = std::get_if<std::shared_ptr<MobileObject>>(&self.fields[field]);
                    return found ? *found : nullptr;
                };
                // The alert stays in the list until Press removes it, and showing a dialog twice
                // lists it twice.
                alerts.push_back({text("title"), text("message"), text("positive"), text("negative"),
                                  listener("on positive"), listener("on negative")});
                return {};
            });
}
