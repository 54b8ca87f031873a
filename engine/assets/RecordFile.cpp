/*
 * Checks, reads and writes JSON content whose fields belong to a registered class. A null class
 * means that the content names its own under "type" and holds the fields beside it; with a class
 * given, the whole content is the fields. Packing reads into an example object that is then
 * dropped, so that faults show up there. Reading parses at once, but creates the object when the
 * returned maker runs.
 */
#include "engine/assets/RecordFile.h"

#include "engine/assets/JsonReader.h"
#include "engine/assets/JsonWriter.h"
#include "engine/io/Json.h"
#include "engine/io/Threads.h"

#include <nlohmann/json.hpp>

namespace
{
const bool s_kind =
    AssetKinds::Add({.extensions = {".asset"},
                     .pack = [](const AssetFile& file) { return RecordFile::Pack(file, nullptr); },
                     .read = [](AssetFile file) { return RecordFile::Read(std::move(file), nullptr); },
                     .save = [](const Object& object, References& references)
                     { return RecordFile::Save(object, references, true); }});

nlohmann::json Parse(std::string_view content)
{
    Result<nlohmann::json> json = ParseJson(content);
    if (!json)
        throw JsonError(json.error());
    return *std::move(json);
}

std::string TypeIn(const nlohmann::json& content)
{
    // A list, a number or a "type" that is no text gives an empty name, which RecordIn reports as
    // a missing type.
    auto type = content.is_object() ? content.find("type") : content.end();
    return type != content.end() && type->is_string() ? type->get<std::string>() : std::string();
}

const Class& RecordIn(const nlohmann::json& content)
{
    std::string name = TypeIn(content);
    const Class* record = Class::Find(name);
    if (!record)
        throw JsonError(name.empty() ? "no type is named" : "there is no type \"" + name + '"');
    return *record;
}

// The result is a reference, so the empty object for content without fields has to outlive the
// call.
const nlohmann::json& FieldsIn(const nlohmann::json& content)
{
    static const nlohmann::json c_none = nlohmann::json::object();
    auto fields = content.find("fields");
    return fields == content.end() ? c_none : *fields;
}

Ref<Asset> MakeRecord(const Class& record)
{
    // Abstract classes cannot be created, and the handle below is adopted as an Asset, which holds
    // for derived classes alone.
    if (record.isAbstract() || !record.Is(ClassOf<Asset>()))
        throw JsonError(std::string(record.name()) + " is no record that can stand on its own");
    return Ref<Asset>::Adopt(record.Create()->handle());
}
} // namespace

std::string RecordFile::TypeName(std::string_view content)
{
    return TypeIn(Parse(content));
}

std::string RecordFile::Pack(const AssetFile& file, const Class* record)
{
    nlohmann::json content = Parse(file.bytes);
    JsonReader reader(file.references.get());
    reader.refuseUnknown = true;
    reader.checkOnly = true;
    if (record)
        reader.ReadFields(content, *MakeRecord(*record));
    else
    {
        // RecordIn throws when the content is no object, so the loop and FieldsIn can count on
        // one.
        Ref<Asset> example = MakeRecord(RecordIn(content));
        for (const auto& [key, value] : content.items())
            if (key != "type" && key != "fields")
                throw JsonError("a record has \"type\" and \"fields\" only, not \"" + key + '"');
        Within("fields", [&] { reader.ReadFields(FieldsIn(content), *example); });
    }
    return content.dump();
}

AssetMaker RecordFile::Read(AssetFile file, const Class* record)
{
    // Shared, so that a copy of the maker does not copy the parsed tree. The maker must run once
    // at most, since its content is moved out at the end.
    auto content = std::make_shared<const nlohmann::json>(Parse(file.bytes));
    return
        [content, record, name = file.objectName(), references = file.references](AssetObjects& made) mutable
    {
        Ref<Asset> object = MakeRecord(record ? *record : RecordIn(*content));
        object->setName(name);
        made.push_back(object);
        JsonReader(references.get()).ReadFields(record ? *content : FieldsIn(*content), *object);
        object->OnAfterRead();
        // A mesh is thousands of little lists, which take as long to give back as to read.
        Threads::Run([done = std::move(content)] {});
    };
}

std::string RecordFile::Save(const Object& object, References& references, bool withType)
{
    nlohmann::ordered_json fields = JsonWriter(&references).WriteFields(object);
    if (!withType)
        return fields.dump();
    // The ordered type keeps the keys as written here, "type" before "fields".
    return nlohmann::ordered_json{{"type", object.classRecord().name()}, {"fields", std::move(fields)}}
        .dump();
}
