#pragma once

#include "engine/objects/Math.h"
#include "engine/objects/Object.h"

/// Node of a graph that describes a character's behaviour: an action or a condition. It only holds data; the scripts act
/// on it.
class BehaviourNode : public Asset
{
    REGISTERED(BehaviourNode)

public:
    // Nodes connected with the two ports, in order. The graph owns them.
    std::vector<Weak<BehaviourNode>> parents, children;

    // Indices of the connected nodes, for the export.
    std::vector<std::int32_t> parentIdxs, childIdxs;
    std::int32_t index = 0; ///< its number; 0 before it has one

    /// The node's entry in the exported file.
    std::string ToText() const;
};

/// Designers draw it. The game's scripts read what it writes.
class EntityNodeGraph : public Asset
{
    REGISTERED(EntityNodeGraph)

public:
    std::vector<Ref<BehaviourNode>> nodes;

    /// File name without folder and extension.
    std::string FileName();
    static std::string Outpath();
    /// Writes the nodes that the root leads to, as a script.
    void ExportLua();

private:
    void Write(BehaviourNode& root, std::string& text);

    std::string fileName;
    std::int32_t guid = 0; ///< the last number given out
};

/// Text formats of the export.
struct NodeDataFormat
{
    static void StringAppend(std::string& text, std::string_view line, int tabs = 0);
    static std::string stringFormat(std::string_view value);
    static std::string stringFormat(bool value) { return value ? "true" : "false"; }
    static std::string stringFormat(std::int32_t value) { return std::to_string(value); }
    static std::string stringFormat(Vector2 value);
    static std::string stringFormat(Vector3 value);
    /// A field of a node.
    static std::string stringFormat(const Property& field, const BehaviourNode& node);
};
