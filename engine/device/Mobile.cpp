/*
 * Wraps runtime objects in references that hold them through a shared, counted Open record. Class
 * names are resolved by the finder given to SetRuntime or, without one, by a built-in desktop
 * player class. Failures are thrown as MobileError, except in CallPending, which keeps the first
 * for TakeError. Listener goes the other way: it makes an object whose calls reach a handler on
 * the main thread.
 */
#include "engine/device/Mobile.h"

#include "engine/io/Threads.h"
#include "engine/objects/Log.h"

#include <atomic>

namespace
{
Mobile::Finder s_finder;
std::string s_pendingError;
// Counts live Open records, not references: two references that share a record count once.
std::atomic<int> s_openReferences = 0;

class DesktopPlayer final : public MobileObject
{
public:
    std::string className() const override { return Mobile::c_playerClass; }
    std::shared_ptr<MobileObject> New(MobileArguments) override { Fail("new"); }
    MobileValue Call(std::string_view operation, MobileArguments) override { Fail(operation); }
    MobileValue Get(std::string_view field) override
    {
        // Reads as empty instead of failing, since the desktop has no activity; other fields
        // throw.
        if (field == "currentActivity")
            return {};
        Fail(field);
    }
    void Set(std::string_view field, MobileValue) override { Fail(field); }
    bool Has(std::string_view, std::string_view, bool) const override { return false; }

private:
    [[noreturn]] static void Fail(std::string_view member)
    {
        throw MobileError("The desktop's player class has no " + std::string(member));
    }
};

class ListenerObject final : public MobileObject
{
public:
    ListenerObject(std::string interfaceName, Mobile::Handler handler)
        : m_interface(std::move(interfaceName))
        , m_handler(std::make_shared<Mobile::Handler>(std::move(handler)))
    {
    }

    std::string className() const override { return m_interface; }
    std::shared_ptr<MobileObject> New(MobileArguments) override { Fail(); }
    MobileValue Call(std::string_view operation, MobileArguments arguments) override
    {
        // Returns before the handler runs, so the name and arguments are copied, and the shared
        // handler outlives this object if need be.
        MainThread::Post([handler = m_handler, operation = std::string(operation),
                          values = std::vector(arguments.begin(), arguments.end())]
                         { Log::Guard([&] { (*handler)(operation, values); }); });
        return {};
    }
    MobileValue Get(std::string_view) override { Fail(); }
    void Set(std::string_view, MobileValue) override { Fail(); }
    // Claims every instance member, whatever its name, and no static one.
    bool Has(std::string_view, std::string_view, bool isStatic) const override { return !isStatic; }

private:
    [[noreturn]] void Fail() const
    {
        throw MobileError(m_interface + " is a listener: it can only be called");
    }

    std::string m_interface;
    std::shared_ptr<Mobile::Handler> m_handler;
};
} // namespace

struct Mobile::Open
{
    explicit Open(std::shared_ptr<MobileObject> of) : object(std::move(of)) { ++s_openReferences; }
    ~Open() { --s_openReferences; }
    // A copy would lower the count twice after raising it once.
    Open(const Open&) = delete;

    std::shared_ptr<MobileObject> object;
};

// A null object makes no record, so the reference is empty and not counted.
Mobile::Mobile(std::shared_ptr<MobileObject> object)
    : m_open(object ? std::make_shared<const Open>(std::move(object)) : nullptr)
{
}

Mobile::Mobile(const std::string& className)
{
    std::shared_ptr<MobileObject> found;
    // An installed finder decides alone: if it returns null, even for the player class, the
    // constructor throws.
    if (s_finder)
        found = s_finder(className);
    else if (className == c_playerClass)
        found = std::make_shared<DesktopPlayer>();
    if (!found)
        throw MobileError("class not found: " + className);
    m_open = std::make_shared<const Open>(std::move(found));
}

MobileObject& Mobile::object() const
{
    if (!m_open)
        throw MobileError("a call on no object");
    return *m_open->object;
}

MobileValue Mobile::ToValue(const Mobile& reference)
{
    if (!reference)
        return {};
    return reference.m_open->object;
}

void Mobile::ThrowKind(std::string_view from)
{
    throw MobileError(std::string(from) + " gave a value of another kind");
}

Mobile Mobile::CallPending(std::string_view operation, MobileArguments arguments) const
{
    try
    {
        // object() is called inside the try, so a call on an empty reference is kept as an error
        // too. In a chain, a failed first call returns an empty reference, the second fails on
        // that, and the first message stays.
        return As<Mobile>(object().Call(operation, arguments), operation);
    }
    catch (const MobileError& error)
    {
        if (s_pendingError.empty()) // what follows from the first error tells nothing
            s_pendingError = error.what();
        return {};
    }
}

std::string Mobile::TakeError()
{
    // Taking the error also clears it, which lets CallPending record the next one.
    return std::exchange(s_pendingError, {});
}

Mobile Mobile::currentActivity()
{
    return Mobile(c_playerClass).Get<Mobile>("currentActivity");
}

Mobile Mobile::Listener(std::string interfaceName, Handler handler)
{
    return Mobile(std::make_shared<ListenerObject>(std::move(interfaceName), std::move(handler)));
}

int Mobile::openReferences()
{
    return s_openReferences;
}

void Mobile::SetRuntime(Finder finder)
{
    s_finder = std::move(finder);
}
