#pragma once

#include "engine/lua/Userdata.h"
#include "engine/objects/Action.h"
#include "engine/objects/Invoke.h"

// References between the program and the scripts, in both directions.
namespace lua
{

/// What one side dropped, perhaps inside the collector, ends at the next tick. In a script that drops a lot in one call
/// it ends earlier: when the script next calls the program.
void ReleaseLater(Handle* handle);
void DestroyLater(const Type& type, void* data);
void UnholdLater(int number);
/// The same at once, with the stack to itself.
void Unhold(lua_State* L, int number);
void ReleaseDropped();
inline constinit bool s_hasDroppedMany = false;

/// Calls the function on top of the script stack. True if that leaves a result: `types` begins with its type, and those of
/// the arguments follow.
bool CallPushed(lua_State* L, const Type* const* types, int count, void* const* arguments);

/// Script function that the program holds. The same function always gives the same object, so that a
/// callback can be removed again.
class HeldFunction final : public ScriptFunction
{
public:
    /// Null for nil.
    static Ref<HeldFunction> At(lua_State* L, int index);
    ~HeldFunction() override;

    void Push(lua_State* L) const;
    void Call(const Type* const* types, int count, void* const* arguments, void* result) override;
    bool closed() const override;

private:
    HeldFunction(int number, int state) : m_number(number), m_state(state) {}

    const int m_number;
    const int m_state; ///< generation of the state that it belongs to
};

/// List or map that an operation returned by value.
class OwnedContainer final : public SharedContainer
{
public:
    OwnedContainer(const Type& type, const void* value);
    ~OwnedContainer() override;

    void* data() override { return m_data; }
    const Type& type() const override { return m_type; }

private:
    const Type& m_type;
    void* m_data;
};

} // namespace lua
