#pragma once

#include "engine/assets/References.h"

#include <functional>
#include <stdexcept>
#include <string>

/// Says where in a JSON text something does not fit.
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

/// Sets registered values from JSON. What does not fit ends the read with a JsonError.
class JsonReader
{
public:
    /// Content has references, and names for layers; plain records have neither.
    explicit JsonReader(References* references = nullptr) : m_references(references) {}

    bool refuseUnknown = false; ///< keys without a field are errors
    bool checkOnly = false;     ///< objects stay as they are
    /// Told of each fault, after which the read goes on with the next field of the object. Without it the first
    /// one ends the read.
    std::function<void(const JsonError& error)> onFault;
    /// Told of keys without a field, unless those are errors.
    std::function<void(const Class& record, const std::string& key)> onUnknown;

    void Read(const nlohmann::json& from, const Type& type, void* to);
    /// Those fields that the JSON object names. Runs no hooks.
    void ReadFields(const nlohmann::json& from, Counted& to);

    /// Makes the object that {"type": name, "fields": {...}} describes, or one of the class given.
    Ref<Counted> Make(const nlohmann::json& from, const Class& wanted);

private:
    // Without an object to set, these only try whether the values fit.
    void ReadFields(const nlohmann::json& from, const Class& record, void* self);
    void ReadNamed(const std::string& name, const nlohmann::json& from, const Class& record, void* self);
    void ReadField(const nlohmann::json& from, const Property& property, void* self);
    void ReadEvent(const nlohmann::json& from, void* event);
    void ReadVector(const nlohmann::json& from, const Type& type, void* to);
    void ReadRecord(const nlohmann::json& from, const Type& type, void* to);
    void ReadList(const nlohmann::json& from, const Type& type, void* to);
    void ReadMap(const nlohmann::json& from, const Type& type, void* to);
    Ref<Counted> ReadReference(const nlohmann::json& from, const Class& wanted);

    References* m_references;
    bool m_isForLayers = false; ///< what the present field holds may go by the names of layers
};

/// Runs a part of a read, so that its errors tell the place: "m_list[3].clip".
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
