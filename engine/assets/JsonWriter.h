#pragma once

#include "engine/assets/References.h"

/// Writes registered values as JSON, the counterpart of JsonReader.
class JsonWriter
{
public:
    /// Content has references, and names in place of numbers; plain records have neither.
    explicit JsonWriter(References* references = nullptr) : m_references(references) {}

    nlohmann::ordered_json Write(const Type& type, const void* from);
    /// The content fields under their names.
    nlohmann::ordered_json WriteFields(const Counted& from);

private:
    nlohmann::ordered_json WriteFields(const Class& record, const void* self);
    nlohmann::ordered_json WriteField(const Property& property, void* self);
    nlohmann::ordered_json WriteEnum(const Type& type, const void* from);
    nlohmann::ordered_json WriteRecord(const Type& type, const void* from);
    nlohmann::ordered_json WriteMap(const Type& type, const void* from);
    nlohmann::ordered_json WriteObject(const Counted* object, const Class& declared);

    References* m_references;
    int m_depth = 0; ///< of objects within objects, which may form a ring
};
