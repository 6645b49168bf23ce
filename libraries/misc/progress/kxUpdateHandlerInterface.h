#pragma once

#include <cstdint>

namespace interact
{

/// What a registered operation tells about itself. An interval that ends at 0 stands for plain
/// progress without an operation.
struct OperationInfo
{
    std::uint32_t operation = 0;
    std::uint32_t objectType = 0;
    std::uint64_t objectCount = 0;
    double start = 0;
    double end = 0;

    bool IsPlainProgress() const { return end == 0; }
};

struct ProgressValues
{
    std::uint64_t currentObject = 0;
    double progress = 0; ///< of the operation, 0 to 1
    double overall = 0;  ///< of everything, 0 to 1
};

struct OperationMessage
{
    std::uint32_t objectType = 0;
    std::uint64_t objectCount = 0;
    std::uint64_t currentObject = 0;
    std::uint32_t operation = 0;
    std::int32_t percent = 0;
};

/// The receiving end of progress, and the place where somebody may ask to cancel. It is called on
/// the thread that calculates.
class kxUpdateHandlerInterface
{
public:
    virtual ~kxUpdateHandlerInterface() = default;

    /// Progress of a registered operation. The library leaves the flag false.
    virtual void OnOperation(const OperationMessage& message, bool flag) = 0;
    /// Overall progress, 0 to 100.
    virtual void OnProgress(double percent) = 0;
    /// The library doesn't call it.
    virtual void OnReserved() {}
    virtual bool IsCancel() = 0;
    virtual void OnObjectType(int /*type*/) {}
    virtual void OnValue(std::uint64_t /*value*/) {}
};

/// Listens to nothing and never cancels: what every thread starts with.
class kxUpdateHandlerGeneric final : public kxUpdateHandlerInterface
{
public:
    void OnOperation(const OperationMessage&, bool) override {}
    void OnProgress(double) override {}
    bool IsCancel() override { return false; }
};

} // namespace interact
