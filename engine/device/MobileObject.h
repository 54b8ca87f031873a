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

/// Arguments and results of calls to the phone's runtime, which distinguishes the two sizes of integers.
using MobileValue = std::variant<std::monostate, bool, std::int32_t, std::int64_t, float, std::string,
                                 std::vector<std::string>, std::shared_ptr<MobileObject>>;
using MobileArguments = std::span<const MobileValue>;

/// Error of the phone's runtime: an unknown class or operation, or an exception in its code.
class MobileError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// Object in the phone's runtime. A class is an object too, with the static operations and fields.
/// Errors leave as MobileError.
class MobileObject
{
public:
    virtual ~MobileObject() = default;

    virtual std::string className() const = 0;
    /// Creates an object of this class.
    virtual std::shared_ptr<MobileObject> New(MobileArguments arguments) = 0;
    virtual MobileValue Call(std::string_view operation, MobileArguments arguments) = 0;
    virtual MobileValue Get(std::string_view field) = 0;
    virtual void Set(std::string_view field, MobileValue value) = 0;
    /// For classes. An empty signature matches any.
    virtual bool Has(std::string_view operation, std::string_view signature, bool isStatic) const = 0;
};
