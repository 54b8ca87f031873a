#pragma once

#include "engine/assets/References.h"

#include <functional>
#include <stdexcept>
#include <string>

/// Error with the place in the JSON text, such as "m_list[3].clip".
class JsonError : public std::runtime_error
{
public:
    explicit JsonError(const std::string& reason) : runtime_error(reason), m_reason(reason) {}
    JsonError(std::string_view place, const JsonError& inner);
    JsonError(std::size_t index, const JsonError& inner) : JsonError("[" + std::to_string(index) + "]", inner)
    {
    }

private:
    std::string m_place;
    std::string m_reason;
};

/// Sets registered values from JSON. Throws a JsonError when a value does not fit.
class JsonReader
{
public:
    /// With `references`, text is read as content, where layers go by name. Null for plain records.
    explicit JsonReader(References* references = nullptr) : m_references(references) {}

    bool refuseUnknown = false; ///< keys without a field are errors
    bool checkOnly = false;     ///< objects stay unchanged
    /// Called with each fault, after which reading continues with the next field of the object. Without it
    /// the first fault is thrown.
    std::function<void(const JsonError& error)> onFault;
    /// Called with keys that have no field, unless `refuseUnknown` is set.
    std::function<void(const Class& record, const std::string& key)> onUnknown;

    void Read(const nlohmann::json& from, const Type& type, void* to);
    /// Sets the fields that the JSON object has. Runs no hooks.
    void ReadFields(const nlohmann::json& from, Counted& to);

    /// Creates the object that {"type": name, "fields": {...}} describes, by default one of the class given.
    Ref<Counted> Make(const nlohmann::json& from, const Class& wanted);

private:
    // With a null `self`, only checks whether the values fit.
    void ReadFields(const nlohmann::json& from, const Class& record, void* self);
    void ReadNamed(const std::string& name, const nlohmann::json& from, const Class& record, void* self);
    void ReadField(const nlohmann::json& from, const Property& property, void* self);
    void ReadEvent(const nlohmann::json& from, void* event);
    void CheckText(const nlohmann::json& from) const;
    void ReadVector(const nlohmann::json& from, const Type& type, void* to);
    void ReadRecord(const nlohmann::json& from, const Type& type, void* to);
    void ReadList(const nlohmann::json& from, const Type& type, void* to);
    void ReadMap(const nlohmann::json& from, const Type& type, void* to);
    Ref<Counted> ReadReference(const nlohmann::json& from, const Class& wanted);

    References* m_references;
    bool m_isForLayers = false; ///< the current field may hold names of layers
};

/// Runs a part of a read and adds the place to its errors: "m_list[3].clip".
template <class Place, class F>
void Within(const Place& place, F&& read)
{
    try
    {
        read();
    }
    catch (const JsonError& error)
    {
        throw JsonError(place, error);
    }
}
