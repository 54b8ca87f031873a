/*
 * Registers a tree node and fills it from JSON. Read takes the four settings of a node, then
 * builds new nodes for the children and calls itself for each. The key, numbering and parent links
 * are not read here.
 */
#include "client/gui/lists/TreeItemInfo.h"

#include "client/gui/lists/TreeItem.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

using namespace XGUI;

REGISTER(TreeItemInfo, Counted)
{
    c.Field<&TreeItemInfo::title>("title");
    c.Field<&TreeItemInfo::multiple>("multiple");
    c.Field<&TreeItemInfo::layerSele>("layerSele");
    c.Field<&TreeItemInfo::notclickCancel>("notclickCancel");
    c.Field<&TreeItemInfo::list>("list");
    c.Field<&TreeItemInfo::key>("key");
    c.Field<&TreeItemInfo::index>("index");
    c.Field<&TreeItemInfo::count>("count");
    c.Field<&TreeItemInfo::layer>("layer");
    c.Field<&TreeItemInfo::parent>("parent", Marks::ReadWrite);
    c.Field<&TreeItemInfo::parent_item>("parent_item", Marks::ReadWrite);
}

void TreeItemInfo::Read(const nlohmann::json& from, int depth)
{
    // The outermost node has depth 0, so 100 levels below it are accepted and the next one throws.
    // This bounds the recursion.
    if (depth > 100)
        throw std::invalid_argument("there are rows within rows without end");
    auto read = [&from](const char* name, auto& field)
    {
        // A missing or null value leaves the field as it was. A value of the wrong type makes
        // get_to throw.
        if (auto found = from.find(name); found != from.end() && !found->is_null())
            found->get_to(field);
    };
    read("title", title);
    read("multiple", multiple);
    read("layerSele", layerSele);
    read("notclickCancel", notclickCancel);
    auto children = from.find("list");
    // Without a list the present children stay. A list that is there but is not an array, such as
    // null, removes them.
    if (children == from.end())
        return;
    list.clear();
    // An empty table of a script becomes an empty object.
    if (children->is_array())
        for (const nlohmann::json& child : *children)
        {
            list.push_back(New<TreeItemInfo>());
            list.back()->Read(child, depth + 1);
        }
}
