/*
 * Registers the cache, its four kinds of key-value pairs and the typed getters and setters, so
 * that they can be reached by name.
 */
#include "client/scene/scenes/XStreamingEditorCache.h"

#include "engine/objects/Register.h"

using Cache = XStreamingEditorCache;

// One registration per value type. The name must be a string literal, because it is joined to the
// prefix by literal concatenation: "TextPair" becomes XStreamingEditorCache::TextPair. A further
// type also needs its ClassOf declaration in the header and a list in the class.
#define REGISTER_PAIR(Type, name)                                                                            \
    REGISTER_FOREIGN(Cache::KeyValuePair<Type>, "XStreamingEditorCache::" name)                              \
    {                                                                                                        \
        c.Field<&Cache::KeyValuePair<Type>::Key>("Key");                                                     \
        c.Field<&Cache::KeyValuePair<Type>::Value>("Value");                                                 \
    }

REGISTER_PAIR(std::string, "TextPair")
REGISTER_PAIR(std::int32_t, "IntPair")
REGISTER_PAIR(float, "FloatPair")
REGISTER_PAIR(bool, "BoolPair")

REGISTER(XStreamingEditorCache, Asset)
{
    c.Field<&Cache::strings>("strings");
    c.Field<&Cache::intgers>("intgers");
    c.Field<&Cache::floats>("floats");
    c.Field<&Cache::booleans>("booleans");
    c.Field<&Cache::isChanged>("isChanged", Marks::ReadWrite);
    c.Operation<&Cache::GetString>("GetString");
    c.Operation<&Cache::GetInt>("GetInt");
    c.Operation<&Cache::GetFloat>("GetFloat");
    c.Operation<&Cache::GetBool>("GetBool");
    c.Operation<&Cache::SetString>("SetString");
    c.Operation<&Cache::SetInt>("SetInt");
    c.Operation<&Cache::SetFloat>("SetFloat");
    c.Operation<&Cache::SetBool>("SetBool");
}
