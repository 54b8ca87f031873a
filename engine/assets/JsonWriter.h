#pragma once

#include "engine/assets/References.h"

/// Writes registered values as JSON, the counterpart of JsonReader.
class JsonWriter
{
public:
    /// With `references`, writes content, with names in place of integers. Null for plain records.
    explicit JsonWriter(References* references = nullptr) : m_references(references) {}

    nlohmann::ordered_json Write(const Type& type, const void* from);
    /// Content fields by name.
    nlohmann::ordered_json WriteFields(const Counted& from);

private:
    nlohmann::ordered_json WriteFields(const Class& record, const void* self);
    nlohmann::ordered_json WriteField(const Property& property, void* self);
    nlohmann::ordered_json WriteEnum(const Type& type, const void* from);
    nlohmann::ordered_json WriteRecord(const Type& type, const void* from);
    nlohmann::ordered_json WriteMap(const Type& type, const void* from);
    nlohmann::ordered_json WriteObject(const Counted* object, const Class& declared);

    References* m_references;
    int m_depth = 0; ///< nested objects, which may form a cycle
};
