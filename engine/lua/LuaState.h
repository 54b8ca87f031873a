#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Class.h"

#include <stdexcept>

struct lua_State;

/// Script error, with its message and a trace of the calls.
class LuaError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

class LuaTable;

/// Types that script values convert to. Strings must be copied: the garbage collector may free the original.
template <class T>
concept ScriptReadable = !std::is_same_v<T, std::string_view>;

/// Reference to any script value. It reads as nil once the state has closed, and may be
/// dropped on any thread.
class LuaValue
{
public:
    LuaValue() = default;

    bool isNil() const;
    explicit operator bool() const { return !isNil(); }
    bool isTable() const;
    bool isFunction() const;
    bool isNumber() const; ///< not for a string that reads as a number
    bool isInteger() const;

    /// Converts to that type; returns its default value when that is not possible.
    template <ScriptReadable T>
    T As() const
    {
        T value{};
        ReadAs(TypeOf<T>(), &value);
        return value;
    }
    /// Converts to that type; false when that is not possible.
    bool ReadAs(const Type& type, void* to) const;

    /// Calls the value as a function. Errors leave as LuaError.
    template <class R = void, class... A>
    R Call(const A&... arguments) const
    {
        const Type* types[] = {&TypeOf<R>(), &TypeOf<Passed<A>>()...};
        std::tuple<Passed<A>...> values(arguments...);
        return std::apply(
            [&](auto&... each) -> R
            {
                void* pointers[] = {static_cast<void*>(&each)..., nullptr};
                if constexpr (std::is_void_v<R>)
                    CallWith(types, sizeof...(A), pointers, nullptr);
                else
                {
                    R result{};
                    CallWith(types, sizeof...(A), pointers, &result);
                    return result;
                }
            },
            values);
    }

    void Push(lua_State* state) const;
    static LuaValue At(lua_State* state, int index);

protected:
    void CallWith(const Type* const* types, int count, void* const* arguments, void* result) const;

private:
    /// Type under which an argument is passed: string literals as strings.
    template <class A>
    using Passed =
        std::conditional_t<std::is_convertible_v<const A&, const char*>, std::string_view, std::decay_t<A>>;

    struct Hold;
    Ref<Hold> m_hold;
};

/// Reference to a script table. Null, or of a closed state, it reads as empty.
class LuaTable : public LuaValue
{
public:
    LuaTable() = default;
    explicit LuaTable(const LuaValue& value);
    static LuaTable New();

    /// Reads a plain key: dots are part of the name.
    template <ScriptReadable T, class K>
    T Get(const K& key) const
    {
        T value{};
        GetAs(ToKey(key), TypeOf<T>(), &value);
        return value;
    }
    template <class T, class K>
    void Set(const K& key, const T& value)
    {
        std::decay_t<T> copy(value);
        SetFrom(ToKey(key), TypeOf<std::decay_t<T>>(), &copy);
    }
    /// Reads a path with dots; missing tables on the way give the default value.
    template <ScriptReadable T>
    T GetPath(std::string_view path) const
    {
        T value{};
        GetPathAs(path, TypeOf<T>(), &value);
        return value;
    }
    template <class T>
    void SetPath(std::string_view path, const T& value)
    {
        std::decay_t<T> copy(value);
        SetPathFrom(path, TypeOf<std::decay_t<T>>(), &copy);
    }

    using Key = std::variant<std::int64_t, double, std::string_view>;

    int length() const;
    bool Contains(const Key& key) const;
    /// Visits all entries in Lua's own order. The table may change meanwhile.
    void ForEach(const std::function<void(const LuaValue& key, const LuaValue& value)>& visit) const;
    /// Visits the entries whose key and value convert to K and V.
    template <class K, class V, class F>
    void ForEach(F&& visit) const
    {
        WalkAs(TypeOf<K>(), TypeOf<V>(),
               [&](const void* key, const void* value)
               { visit(*static_cast<const K*>(key), *static_cast<const V*>(value)); });
    }

    bool GetPathAs(std::string_view path, const Type& type, void* to) const;
    void SetPathFrom(std::string_view path, const Type& type, const void* from) const;

private:
    template <class K>
    static Key ToKey(const K& key)
    {
        if constexpr (std::is_integral_v<K>)
            return static_cast<std::int64_t>(key);
        else if constexpr (std::is_floating_point_v<K>)
            return static_cast<double>(key);
        else
            return std::string_view(key);
    }
    void Walk(const std::function<void(lua_State*)>& visit) const; ///< with key and value on top of the stack
    void WalkAs(const Type& key, const Type& value,
                const std::function<void(const void* key, const void* value)>& visit) const;
    bool GetAs(const Key& key, const Type& type, void* to) const;
    void SetFrom(const Key& key, const Type& type, const void* from) const;
};

template <>
struct TypeInfo<LuaValue>
{
    static const ScriptOps ops;
    static constexpr Type type = []
    {
        Type made = detail::MakeType<LuaValue>(Kind::Script);
        made.script = &ops;
        return made;
    }();
};
template <>
struct TypeInfo<LuaTable>
{
    static const ScriptOps ops;
    static constexpr Type type = []
    {
        Type made = detail::MakeType<LuaTable>(Kind::Script);
        made.script = &ops;
        return made;
    }();
};

/// The script state; there is only one. Main thread only.
class LuaState
{
public:
    static void Open();
    /// Closes the state. References that the program holds become inert. An error inside a script call.
    static void Close();
    static bool isOpen();

    /// Releases references that either side has dropped, and runs the finalizers of scripts. Once a frame.
    static void Tick();

    /// Runs source code, but no compiled chunks. Returns all results.
    static std::vector<LuaValue> Run(std::string_view source, const std::string& chunkName);
    static LuaTable globals();
    template <class T>
    static T Get(std::string_view path)
    {
        return globals().GetPath<T>(path);
    }
    template <class T>
    static void Set(std::string_view path, const T& value)
    {
        globals().SetPath(path, value);
    }

    /// Returns the source of a module, or nothing. It may replace the name with a path for error messages.
    using Loader = std::function<std::optional<std::string>(std::string& name)>;
    static void AddLoader(Loader loader);

    static double memoryKilobytes();
    static void Collect();
    static int pause();
    static void setPause(int percent);
    static int stepMultiplier();
    static void setStepMultiplier(int percent);

    /// Script functions that the program still holds, with their source lines.
    static std::vector<std::string> HeldFunctions();

    // For the binding:

    /// Id of the open state, counted up with each one; 0 while none is open.
    static int generation() { return s_generation; }
    /// State whose stack the current call uses: the running coroutine's, or the main one.
    static lua_State* running() { return s_running; }
    struct Running
    {
        explicit Running(lua_State* L) : before(std::exchange(s_running, L)) {}
        ~Running() { s_running = before; }
        lua_State* before;
    };

private:
    static int s_generation;
    static lua_State* s_running;
};
