/*
 * Turns a graph of behaviour nodes into a Lua script that returns one table. ExportLua finds the
 * root, clears the numbers of the last export and lets Write walk the children; Write numbers each
 * node on its first visit, notes the links and appends the node's ToText once its children are
 * done. ToText reads the registered fields and has NodeDataFormat turn their values into Lua. The
 * walk depends on shared state: guid is the last number given out, and index 0 marks a node not
 * yet visited.
 */
#include "client/story/graphs/EntityNodeGraph.h"

#include "client/core/AssetDefine.h"
#include "client/story/graphs/BehaviourNodes.h"
#include "engine/io/Files.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

#include <filesystem>

REGISTER(BehaviourNode, Asset)
{
    c.Field<&BehaviourNode::parents>("parents", Marks::Content);
    c.Field<&BehaviourNode::children>("children", Marks::Content);
    c.Field<&BehaviourNode::parentIdxs>("parentIdxs", Marks::Read);
    c.Field<&BehaviourNode::childIdxs>("childIdxs", Marks::Read);
    c.Field<&BehaviourNode::index>("index", Marks::Read);
    c.Operation<&BehaviourNode::ToText>("ToString");
}

REGISTER(EntityNodeGraph, Asset)
{
    c.Field<&EntityNodeGraph::nodes>("nodes");
    c.Field<&EntityNodeGraph::fileName>("fileName", Marks::Content);
    c.Unused({"guid"});
    c.Property<&EntityNodeGraph::FileName>("FileName");
    c.Property<&EntityNodeGraph::Outpath>("Outpath");
    c.Operation<&EntityNodeGraph::ExportLua>("ExportLua");
}

void NodeDataFormat::StringAppend(std::string& text, std::string_view line, int tabs)
{
    // A negative count would turn into a huge size in the cast, hence the lower bound of 0.
    text.append(static_cast<std::size_t>(std::max(tabs, 0)), '\t').append(line).append("\n");
}

/// Texts are written into a script.
std::string NodeDataFormat::stringFormat(std::string_view value)
{
    // Other texts get double quotes with escapes, so that a quote or line break inside can't end
    // the Lua string early: say "hi" becomes "say \"hi\"".
    if (value.empty())
        return "''";
    std::string quoted = "\"";
    for (const char c : value)
        switch (c)
        {
        case '"':
        case '\\':
            quoted += '\\';
            quoted += c;
            break;
        case '\n':
            quoted += "\\n";
            break;
        case '\r':
            quoted += "\\r";
            break;
        default:
            quoted += c;
        }
    return quoted + '"';
}

std::string NodeDataFormat::stringFormat(Vector2 value)
{
    // Doubled braces stand for literal ones: 1.5 and 2.5 give {1.5,2.5}.
    return Format("{{{0},{1}}}", value.x, value.y);
}

std::string NodeDataFormat::stringFormat(Vector3 value)
{
    return Format("{{{0},{1},{2}}}", value.x, value.y, value.z);
}

std::string NodeDataFormat::stringFormat(const Property& field, const BehaviourNode& node)
{
    // The offset counts from the Counted base, so the node is cast to that before the bytes are
    // added.
    const void* value = reinterpret_cast<const char*>(static_cast<const Counted*>(&node)) + field.offset;
    switch (field.type->kind)
    {
    case Kind::Bool:
        return stringFormat(*static_cast<const bool*>(value));
    case Kind::Text:
        return stringFormat(*static_cast<const std::string*>(value));
    case Kind::Float:
        return ToText(*static_cast<const float*>(value));
    case Kind::Vector:
        return stringFormat(*static_cast<const Vector3*>(value));
    default: // whole numbers and enumerations
        // Reads exactly 32 bits, so an enumeration among the fields needs a 32-bit underlying
        // type.
        return stringFormat(*static_cast<const std::int32_t*>(value));
    }
}

static std::string List(const std::vector<std::int32_t>& numbers)
{
    // Gives "{1,2}," for 1 and 2, and "{}," for no numbers; the last comma ends the entry's line.
    std::string text;
    for (const std::int32_t number : numbers)
        text += (text.empty() ? "" : ",") + std::to_string(number);
    return "{" + text + "},";
}

// Needs index and both index lists filled in, which Write does beforehand. A LoopNode numbered 2
// between nodes 1 and 3 gives [2] = { nodeType = "LoopNode", times = 3, input = {1}, output = {3},
// }, spread over lines.
std::string BehaviourNode::ToText() const
{
    std::string text;
    const auto line = [&text](std::string_view content, int tabs = 3)
    { NodeDataFormat::StringAppend(text, content, tabs); };
    line(Format("[{0}] = ", index), 2);
    line("{", 2);
    line(Format("nodeType = \"{0}\",", classRecord().name()));
    // The base class's content fields come first and are skipped: they hold the connections as
    // pointers, which go out as numbers in input and output instead.
    const std::size_t own = ClassOf<BehaviourNode>().contentFields().size();
    const auto& fields = classRecord().contentFields();
    for (std::size_t i = own; i < fields.size(); ++i)
        line(std::string(fields[i]->name) + " = " + NodeDataFormat::stringFormat(*fields[i], *this) + ",");
    line("input = " + List(parentIdxs));
    line("output = " + List(childIdxs));
    line("},", 2);
    return text;
}

std::string EntityNodeGraph::FileName()
{
    // The result is also stored: "a/b.asset" leaves "b" in fileName, and a graph without nodes
    // takes the fixed name.
    fileName = nodes.empty() ? "unknow" : std::filesystem::path(fileName).stem().string();
    return fileName;
}

std::string EntityNodeGraph::Outpath()
{
    return AssetManagement::AssetDefine::dataPath() + "/../A_Scripts/Lua/game/modules/rirudero/config/bt/";
}

void EntityNodeGraph::ExportLua()
{
    // Numbers restart with each export, and the root gets 1 because guid is raised before use.
    guid = 0;
    BehaviourNode* root = nullptr;
    for (const Ref<BehaviourNode>& node : nodes)
    {
        if (!node)
            continue;
        // exchange hands back the root found earlier, which is null the first time; a second root
        // ends the export before a file is touched.
        if (&node->classRecord() == &ClassOf<RootNode>() && std::exchange(root, node.get()))
            return Log::Error("不能有两个root");
        // Leftovers of an earlier export would make Write take the node for visited and never
        // write it.
        node->parentIdxs.clear();
        node->childIdxs.clear();
        node->index = 0;
    }
    if (!root)
        return Log::Error(Format("EntityNodeGraph {0} has no root: nothing is exported", FileName()));

    std::string text;
    NodeDataFormat::StringAppend(text, "local tab = ");
    NodeDataFormat::StringAppend(text, "{");
    NodeDataFormat::StringAppend(text, "nodes = ", 1);
    NodeDataFormat::StringAppend(text, "{", 1);
    Write(*root, text);
    NodeDataFormat::StringAppend(text, "}", 1);
    NodeDataFormat::StringAppend(text, "}");
    NodeDataFormat::StringAppend(text, "return tab");

    const std::string file = std::filesystem::path(Outpath()) / (FileName() + ".lua");
    // The file is tried only if its folders could be made; either failure ends up in the one log
    // line below.
    Result<void> written = Files::CreateFoldersFor(file);
    if (written)
        written = Files::Write(file, text);
    if (!written)
        Log::Error("EntityNodeGraph " + written.error());
}

/// Children first. A node that several lead to is written once.
void EntityNodeGraph::Write(BehaviourNode& root, std::string& text)
{
    // A node on the current path and the child to go on with when the walk returns to it.
    struct Place
    {
        BehaviourNode* node;
        std::size_t nextChild = 0;
    };
    std::vector<Place> way; // from the root to where it is; a graph may be deeper than the program's stack
    const auto visit = [&](BehaviourNode& node)
    {
        // A node that already has a number is not put on the path again, which also ends the walk
        // around a cycle.
        const bool isNew = node.index == 0;
        if (isNew)
            node.index = ++guid;
        // The children lists steer the walk, but links are taken from the parents lists. A link is
        // noted at both ends together, only once the parent has a number, and the search stops a
        // repeated visit from noting it twice.
        for (const Weak<BehaviourNode>& parent : node.parents)
            if (parent && parent->index != 0 &&
                std::ranges::find(parent->childIdxs, node.index) == parent->childIdxs.end())
            {
                parent->childIdxs.push_back(node.index);
                node.parentIdxs.push_back(parent->index);
            }
        if (isNew)
            way.push_back({&node});
    };
    visit(root);
    while (!way.empty())
    {
        // Fetched anew on each turn, since visit may grow the vector and move its elements.
        Place& place = way.back();
        if (place.nextChild == place.node->children.size())
        {
            // By now the children have put their numbers into this node's childIdxs, so output can
            // be written. A chain of root, A and B is numbered 1, 2, 3 and written as 3, 2, 1.
            text += place.node->ToText();
            way.pop_back();
        }
        else if (const Weak<BehaviourNode>& child = place.node->children[place.nextChild++])
            visit(*child);
    }
}
