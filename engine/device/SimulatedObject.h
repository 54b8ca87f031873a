#pragma once

#include "engine/device/MobileObject.h"

#include <functional>
#include <map>
#include <optional>

class SimulatedPhone;
class SimulatedObject;

/// Class of the simulated phone, with its operations.
struct SimulatedClass
{
    using Operation = std::function<MobileValue(SimulatedObject& self, MobileArguments arguments)>;
    struct Entry
    {
        Operation run;
        std::string signature;        ///< matches any when empty
        std::optional<bool> isStatic; ///< matches both when unset
    };

    std::string name;
    /// "new" is the constructor, which is optional.
    std::map<std::string, Entry, std::less<>> operations;
    std::map<std::string, MobileValue, std::less<>> fields; ///< static fields

    SimulatedClass& On(std::string operation, Operation run, std::string signature = {},
                       std::optional<bool> isStatic = {});
    SimulatedClass& Returns(std::string operation, MobileValue value);
    SimulatedClass& Field(std::string field, MobileValue value);
};

/// Object of a simulated class, or the class itself.
class SimulatedObject final : public MobileObject, public std::enable_shared_from_this<SimulatedObject>
{
public:
    SimulatedObject(SimulatedPhone& phone, SimulatedClass& of, bool isClass);

    std::map<std::string, MobileValue, std::less<>> fields;

    /// Native data of the object, as the type that it has.
    template <class T>
    const T& Field(std::string_view name) const
    {
        return std::get<T>(fields.find(name)->second);
    }

    std::string className() const override { return m_class.name; }
    std::shared_ptr<MobileObject> New(MobileArguments arguments) override;
    MobileValue Call(std::string_view operation, MobileArguments arguments) override;
    MobileValue Get(std::string_view field) override;
    void Set(std::string_view field, MobileValue value) override;
    bool Has(std::string_view operation, std::string_view signature, bool isStatic) const override;

private:
    void Record(std::string_view operation, MobileArguments arguments) const;

    SimulatedPhone& m_phone;
    SimulatedClass& m_class;
    bool m_isClass;
};
