#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace lua
{

/// What the source tree, mostly its headers, says of classes and their records do not know: names of parameters and
/// comments. A quick scanner, no parser of C++: what it does not understand is left out.
class Headers
{
public:
    struct Parameter
    {
        std::string type;
        std::string name; ///< may be empty
    };
    struct Member
    {
        std::string name;
        std::string comment;
        std::vector<Parameter> parameters; ///< of an operation, or of the listeners to a callback
        std::string type;                  ///< of a field or a result, by its last name
    };
    struct Scope
    {
        std::string name; ///< the last one of a class
        std::string comment;
        std::vector<std::string> bases;
        std::vector<Member> members;
    };

    /// What was read, by name.
    struct Known
    {
        template <class T>
        using ByName = std::map<std::string, T, std::less<>>;

        ByName<Scope> scopes;
        ByName<const Scope*> classes;           ///< by their last names, as their heirs write them
        ByName<std::vector<Member>> extensions; ///< by the last name of the class they are for
        ByName<std::vector<std::string>>
            parts; ///< the fields whose members belong to a class, by its last name
        /// Operations that another class does, as that class and its member; by the last name of the one they are for.
        ByName<std::map<std::string, std::pair<std::string, std::string>, std::less<>>> forwards;
    };

    void Read(std::string_view header);
    /// What a source file writes where it registers a class: parameters of operations, and parts with members of it.
    void ReadRegistrations(std::string_view source);

    /// A class, enumeration or namespace, such as "XGUI::XButton".
    const Scope* Find(std::string_view name) const;
    /// The members of that name: those of the class, then those of its bases and parts.
    std::vector<const Member*> Find(std::string_view scope, std::string_view member) const;
    /// What else may be registered as its operation: functions that other classes have for its objects, and those
    /// written in registrations.
    std::vector<const Member*> FindExtensions(std::string_view scope, std::string_view member) const;

private:
    Known m_known;
};

} // namespace lua
