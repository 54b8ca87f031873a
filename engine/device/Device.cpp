/*
 * Describes the device and the build to scripts and as a list of texts. Most answers are fields of
 * the one static `facts`, filled when it is constructed; the id and the memory figures are worked
 * out on demand. The registration does double duty: List walks the registered properties and turns
 * each value into text by its type, so a newly registered fact appears there without further code,
 * provided that TextOf knows its kind.
 */
#include "engine/device/Device.h"

#include "engine/io/Files.h"
#include "engine/io/Text.h"
#include "engine/objects/Invoke.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Walk.h"

#include <fstream>
#include <random>

#include <malloc.h>
#include <SDL_cpuinfo.h>
#include <SDL_platform.h>

// In the order in which `List` gives them.
REGISTER(Device)
{
    c.Static<&Device::facts.platform>("platform", Marks::Read);
    c.Property<&Device::isMobile>("isMobile");
    c.Static<&Device::facts.developmentBuild>("developmentBuild", Marks::Read);
    c.Static<&Device::facts.gameRunning>("gameRunning", Marks::Read);
    c.Static<&Device::facts.editor>("editor", Marks::Read);
    c.Static<&Device::facts.applicationVersion>("applicationVersion", Marks::Read);
    c.Static<&Device::facts.applicationIdentifier>("applicationIdentifier", Marks::Read);
    c.Static<&Device::facts.buildId>("buildId", Marks::Read);
    c.Static<&Device::facts.engineVersion>("engineVersion", Marks::Read);
    c.Static<&Device::facts.deviceModel>("deviceModel", Marks::Read);
    c.Property<&Device::uniqueId>("uniqueId");
    c.Static<&Device::facts.reachability>("reachability", Marks::Read);
    c.Static<&Device::facts.graphicsDevice>("graphicsDevice", Marks::Read);
    c.Static<&Device::facts.textureFormats>("textureFormats", Marks::Read);
    c.Static<&Device::facts.highDynamicRange>("highDynamicRange", Marks::Read);
    c.Static<&Device::facts.imageEffects>("imageEffects", Marks::Read);
    c.Static<&Device::facts.systemMemory>("systemMemory", Marks::Read);
    // Each lambda picks one number out of the same measurement. Reading all five in a row does not
    // normally measure five times, because memory() keeps its result for a second.
    c.Property<[] { return memory().allocated; }>("allocatedMemory");
    c.Property<[] { return memory().reserved; }>("reservedMemory");
    c.Property<[] { return memory().unusedReserved; }>("unusedReservedMemory");
    c.Property<[] { return memory().heapUsed; }>("heapUsed");
    c.Property<[] { return memory().heapSize; }>("heapSize");
    c.Static<&Device::commandLine>("commandLine", Marks::Read);
    c.Operation<&Device::SupportsTextureFormat>("SupportsTextureFormat");
}

// TextOf uses the name it looks up without a check, so each new value of the enum needs a line
// here.
REGISTER_ENUM(Platform)
{
    c.Value("Other", Platform::Other);
    c.Value("Android", Platform::Android);
    c.Value("IPhone", Platform::IPhone);
    c.Value("Windows", Platform::Windows);
}

REGISTER_ENUM(Reachability)
{
    c.Value("None", Reachability::None);
    c.Value("Carrier", Reachability::Carrier);
    c.Value("LocalNetwork", Reachability::LocalNetwork);
}

Device::Facts Device::facts;

// The platform is settled when the program is compiled; a Linux desktop gets Other.
Device::Facts::Facts()
    : platform(
#if defined(__ANDROID__)
          Platform::Android
#elif defined(_WIN32)
          Platform::Windows
#elif defined(__APPLE__)
          Platform::IPhone
#else
          Platform::Other
#endif
          )
    , developmentBuild(DEVELOPMENT)
    , applicationVersion(VERSION)
    , applicationIdentifier(IDENTIFIER)
    , buildId(BUILD_ID)
    , engineVersion(VERSION)
    , systemMemory(SDL_GetSystemRAM())
{
    // Not the machine's name: many are called after their owners.
    std::getline(std::ifstream("/sys/devices/virtual/dmi/id/product_name"), deviceModel);
    // The line stays empty where the system has no such file or does not let it be read; then
    // SDL's name of the platform has to do, such as "Linux".
    if (deviceModel.empty())
        deviceModel = SDL_GetPlatform();
}

namespace
{
// 32 hexadecimal digits of 4 bits each make an id of 128 bits.
std::string MakeId()
{
    std::random_device chance;
    std::string id;
    for (int i = 0; i < 32; ++i)
        id += "0123456789abcdef"[chance() % 16];
    return id;
}

/// Of the kinds that facts have.
std::string TextOf(const Type& type, void* value)
{
    switch (type.kind)
    {
    case Kind::Bool:
        return ToText(*static_cast<bool*>(value));
    case Kind::Integer:
        return ToText(LoadInteger(type, value));
    case Kind::Text:
        return *static_cast<std::string*>(value);
    case Kind::TextView:
        return std::string(*static_cast<std::string_view*>(value));
    case Kind::Enum:
        // The value is read as a single byte, so an enum among the facts must have std::uint8_t as
        // its underlying type.
        return std::string(type.classRecord().FindValue(*static_cast<std::uint8_t*>(value))->name);
    case Kind::List:
    {
        std::string text;
        // Elements are converted by the same function: the integers 4 and 5 become "4, 5", and an
        // empty list becomes an empty text.
        for (std::size_t i = 0; i < type.list->size(value); ++i)
            text += (i ? ", " : "") + TextOf(*type.element, type.list->at(value, i));
        return text;
    }
    default:
        // Reached through List as soon as a property of another kind is registered; it then needs
        // a case above.
        throw std::logic_error("A fact of a kind that has no text");
    }
}
} // namespace

bool Device::isMobile()
{
    return facts.platform == Platform::Android || facts.platform == Platform::IPhone;
}

// Looks in memory, then in the file, and only then makes a new id. Whatever is found is kept in
// `facts`, so the id does not change during a run even if it cannot be stored.
const std::string& Device::uniqueId()
{
    if (!facts.uniqueId.empty())
        return facts.uniqueId;
    const std::string& folder = Files::roots().privateFolder;
    std::string file = folder + "/device-id";
    // A file that cannot be read counts as empty, and a new id takes its place.
    facts.uniqueId = folder.empty() ? "" : Files::ReadText(file).ValueOr("");
    if (!facts.uniqueId.empty())
        return facts.uniqueId;
    facts.uniqueId = MakeId();
    // Without a private folder the id lasts only for this run.
    if (folder.empty())
        return facts.uniqueId;
    Result<void> written = Files::CreateFolders(folder);
    if (written)
    {
        const Files::Privilege own;
        written = Files::Write(file, facts.uniqueId);
    }
    if (!written)
        Log::Warning("The device's id will be another one next time: " + written.error());
    return facts.uniqueId;
}

bool Device::SupportsTextureFormat(int format)
{
    return std::find(facts.textureFormats.begin(), facts.textureFormats.end(), format) !=
           facts.textureFormats.end();
}

MemoryUse Device::memory()
{
    // Figures that were set in advance take the place of measuring.
    if (facts.memory)
        return *facts.memory;
    // The allocator counts its free blocks one by one, which takes milliseconds in a large game.
    static MemoryUse s_measured;
    static std::chrono::steady_clock::time_point s_due;
    auto now = std::chrono::steady_clock::now();
    // The time due starts at the clock's zero, so the first call measures; calls within the next
    // second get the same figures.
    if (now < s_due)
        return s_measured;
    s_due = now + std::chrono::seconds(1);
    struct mallinfo2 heap = mallinfo2();
    // Large blocks are mapped on their own and are not part of the arena, so they are added to
    // both totals. With 60 used of an arena of 100 and 40 mapped, 100 are allocated, 140 reserved
    // and 40 unused.
    std::int64_t used = heap.uordblks, size = heap.arena, large = heap.hblkhd;
    s_measured = {.allocated = used + large,
                  .reserved = size + large,
                  .unusedReserved = size - used,
                  .heapUsed = used,
                  .heapSize = size};
    return s_measured;
}

// Calls the getters too, so the first call may create the device's id and write its file.
std::vector<std::pair<std::string, std::string>> Device::List()
{
    std::vector<std::pair<std::string, std::string>> list;
    for (const Property& property : StaticClass().properties())
    {
        // Recognised by its address, so that a change of the registered name does not bring it
        // into the list.
        if (property.address == &commandLine)
            continue;
        ArgumentBuffer store;
        void* value = property.address;
        // Static members are read where they are. A getter needs room for its result, which the
        // buffer provides for this pass of the loop; it gets no object, since the getters
        // registered here are static.
        if (property.get)
        {
            value = store.Make(*property.type, false);
            property.get(nullptr, value);
            store.MarkConstructed(value);
        }
        list.emplace_back(property.name, TextOf(*property.type, value));
    }
    return list;
}
