#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

class MobileObject;

/// What passes between the game and a phone's runtime. The two lengths of whole numbers are different kinds there.
using MobileValue = std::variant<std::monostate, bool, std::int32_t, std::int64_t, float, std::string,
                                 std::vector<std::string>, std::shared_ptr<MobileObject>>;
using MobileArguments = std::span<const MobileValue>;

/// What went wrong on the phone's side: a class or operation that is not there, or an error in its code.
class MobileError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// The phone's side of an object. A class is an object too, with the static operations and fields.
/// Errors leave as MobileError.
class MobileObject
{
public:
    virtual ~MobileObject() = default;

    virtual std::string className() const = 0;
    /// A new object of this class.
    virtual std::shared_ptr<MobileObject> New(MobileArguments arguments) = 0;
    virtual MobileValue Call(std::string_view operation, MobileArguments arguments) = 0;
    virtual MobileValue Get(std::string_view field) = 0;
    virtual void Set(std::string_view field, MobileValue value) = 0;
    /// Asked of a class. An empty signature stands for any.
    virtual bool Has(std::string_view operation, std::string_view signature, bool isStatic) const = 0;
};
