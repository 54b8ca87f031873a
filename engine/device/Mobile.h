#pragma once

#include "engine/device/MobileObject.h"

#include <functional>

/// Reference to a class or object in the phone's runtime, through its native interface. It is released when
/// its scope ends, also after errors. Main thread only, except for listeners, which the phone calls.
///
///     Mobile activity = Mobile::currentActivity();
///     Mobile("com.sdk.MainActivity").Call("setScreenImage", name, activity);
///     auto level = Mobile("android.os.Build$VERSION").Get<std::int32_t>("SDK_INT");
///
/// The desktop has no such runtime: only the player class exists, all others are errors.
class Mobile
{
public:
    /// Class that runs the game on a phone.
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

    /// Calls an operation; for a class, a static one. The result must be of type R.
    template <class R = void, class... A>
    R Call(std::string_view operation, const A&... arguments) const
    {
        const MobileValue values[] = {ToValue(arguments)..., {}};
        return As<R>(object().Call(operation, {values, sizeof...(A)}), operation);
    }

    /// Like `Call`, but an error gives an empty result and stays pending until `TakeError`.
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

    /// Null on the desktop.
    static Mobile currentActivity();

    /// Creates an object that implements a listener interface of the phone. The phone calls it on any thread;
    /// the handler runs on the main thread, at the start of the next frame.
    using Handler =
        std::function<void(const std::string& operation, const std::vector<MobileValue>& arguments)>;
    static Mobile Listener(std::string interfaceName, Handler handler);

    /// Returns the pending error and clears it; empty when there is none.
    static std::string TakeError();

    /// Number of references that the game holds, listeners included; 0 when all were released.
    static int openReferences();

    /// Finds the classes of a runtime; null for unknown ones.
    using Finder = std::function<std::shared_ptr<MobileObject>(const std::string& className)>;
    /// Replaces the runtime; null for that of the desktop.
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
            // A string may be null.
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
