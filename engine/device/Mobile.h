#pragma once

#include "engine/device/MobileObject.h"

#include <functional>

/// The game's reference to a class or an object of the phone's runtime. It is released when its scope ends,
/// whatever fails there. Main thread only, but for the listeners that the phone calls.
///
///     Mobile activity = Mobile::currentActivity();
///     Mobile("com.sdk.MainActivity").Call("setScreenImage", name, activity);
///     auto level = Mobile("android.os.Build$VERSION").Get<std::int32_t>("SDK_INT");
///
/// The desktop has no such runtime: there only the player class exists, and every other one is an error.
class Mobile
{
public:
    /// The class that runs the game on a phone.
    static constexpr const char* c_playerClass = "com.virad.player.GameActivity";

    Mobile() = default;
    explicit Mobile(const std::string& className);
    explicit Mobile(std::shared_ptr<MobileObject> object);

    explicit operator bool() const { return m_open != nullptr; }

    template <class... A>
    Mobile New(const A&... arguments) const
    {
        const MobileValue values[] = {ToValue(arguments)..., {}};
        return Mobile(object().New({values, sizeof...(A)}));
    }

    /// Of a class, a static operation. What it gives must be of the kind R.
    template <class R = void, class... A>
    R Call(std::string_view operation, const A&... arguments) const
    {
        const MobileValue values[] = {ToValue(arguments)..., {}};
        return As<R>(object().Call(operation, {values, sizeof...(A)}), operation);
    }

    /// As `Call`, but an error stays pending until `TakeError` instead of leaving, and gives none.
    template <class... A>
    Mobile Attempt(std::string_view operation, const A&... arguments) const
    {
        const MobileValue values[] = {ToValue(arguments)..., {}};
        return CallPending(operation, {values, sizeof...(A)});
    }

    template <class T>
    T Get(std::string_view field) const
    {
        return As<T>(object().Get(field), field);
    }
    template <class T>
    void Set(std::string_view field, const T& value) const
    {
        object().Set(field, ToValue(value));
    }

    bool Has(std::string_view operation, std::string_view signature = {}, bool isStatic = false) const
    {
        return object().Has(operation, signature, isStatic);
    }

    /// None on the desktop.
    static Mobile currentActivity();

    /// An object that answers a listener interface of the phone. The phone calls it on any thread; the handler
    /// runs on the main one, at the next frame's start.
    using Handler =
        std::function<void(const std::string& operation, const std::vector<MobileValue>& arguments)>;
    static Mobile Listener(std::string interfaceName, Handler handler);

    /// Describes the pending error and clears it; empty when there is none.
    static std::string TakeError();

    /// How many the game holds, listeners included; 0 when all was released.
    static int openReferences();

    /// Finds the classes of a runtime; none when it has no such class.
    using Finder = std::function<std::shared_ptr<MobileObject>(const std::string& className)>;
    /// None for the desktop's own.
    static void SetRuntime(Finder finder);

private:
    struct Open;

    static MobileValue ToValue(const Mobile& reference);
    template <class T>
    static MobileValue ToValue(const T& value)
    {
        if constexpr (std::is_null_pointer_v<T>)
            return {};
        else if constexpr (std::is_convertible_v<const T&, std::string_view>)
            return std::string(std::string_view(value));
        else
        {
            static_assert(!std::is_same_v<T, double>, "numbers with a fraction are floats there");
            return value;
        }
    }

    template <class T>
    static T As(MobileValue value, std::string_view from)
    {
        if constexpr (std::is_same_v<T, Mobile>)
        {
            if (auto* object = std::get_if<std::shared_ptr<MobileObject>>(&value))
                return Mobile(std::move(*object));
            if (std::holds_alternative<std::monostate>(value))
                return {};
            ThrowKind(from);
        }
        else if constexpr (!std::is_void_v<T>)
        {
            if (auto* plain = std::get_if<T>(&value))
                return std::move(*plain);
            // A text may be missing.
            if (!std::is_same_v<T, std::string> || !std::holds_alternative<std::monostate>(value))
                ThrowKind(from);
            return {};
        }
    }
    [[noreturn]] static void ThrowKind(std::string_view from);

    MobileObject& object() const;
    Mobile CallPending(std::string_view operation, MobileArguments arguments) const;

    std::shared_ptr<const Open> m_open;
};
