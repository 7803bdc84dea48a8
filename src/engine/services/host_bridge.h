#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// Connects the client with the host application: the program that contains the client and the platform's SDKs.
namespace engine {

class HostObject;
class HostListener;
using HostHandle = std::shared_ptr<HostObject>;
using HostValue = std::variant<std::monostate, bool, std::int32_t, std::int64_t, float, std::string, HostHandle,
                               std::shared_ptr<HostListener>>;
using HostValues = std::vector<HostValue>;

// A handle to an object of the host application.
class HostObject {
public:
    explicit HostObject(std::string className) : className(std::move(className)) {}
    virtual ~HostObject() = default;
    std::string className;
    // Contents of the objects that an AnsweringHost makes up: `fields` for `Get`, `items` for the methods "size"
    // and "get" of a list.
    std::map<std::string, HostValue, std::less<>> fields;
    HostValues items;
};

// An object of the client that the host calls, perhaps on another thread: pass such calls on with `Post`.
class HostListener {
public:
    virtual ~HostListener() = default;
    virtual void OnCall(std::string_view method, const HostValues& args) = 0;
};

// A target is an object (its handle) or a class (its name). Every failure in the host, such as an unknown method,
// throws a std::runtime_error.
class HostBridge {
public:
    virtual ~HostBridge() = default;
    virtual HostHandle Activity() = 0;  // the application's current screen; many calls need it
    virtual HostValue Call(const HostValue& target, std::string_view method, const HostValues& args = {}) = 0;
    virtual HostValue Get(const HostValue& target, std::string_view field) = 0;
    virtual void Set(const HostValue& target, std::string_view field, const HostValue& value) = 0;
    virtual HostHandle New(std::string_view className, const HostValues& args = {}) = 0;
};

// A host without SDKs, which returns fixed answers. `runOnUiThread` calls its listener at once. `getNotchInfo`
// passes `Device().notch` to its listener on another thread, and waits for that thread.
class AnsweringHost : public HostBridge {
public:
    using Answer = std::function<HostValue(const HostValues& args)>;

    AnsweringHost();
    HostHandle Activity() override { return activity_; }
    HostValue Call(const HostValue& target, std::string_view method, const HostValues& args) override;
    HostValue Get(const HostValue& target, std::string_view field) override;
    void Set(const HostValue& target, std::string_view field, const HostValue& value) override;
    HostHandle New(std::string_view className, const HostValues& args) override;

    // Answers by "class.method", or by method name alone. Methods without an answer return nothing. An answer that
    // throws makes the call fail.
    std::map<std::string, Answer, std::less<>> answers;

private:
    HostHandle activity_;
};

// For tests: also records all requests except `Get`.
class RecordingHost : public AnsweringHost {
public:
    struct Request {
        enum Kind { kCall, kSet, kNew } kind;
        HostValue target;  // the class name for kNew
        std::string name;  // of the method, field or new object's class
        HostValues args;
        std::string Text() const;  // the call as text: "setVolume(3, music)"
    };

    HostValue Call(const HostValue& target, std::string_view method, const HostValues& args) override;
    void Set(const HostValue& target, std::string_view field, const HostValue& value) override;
    HostHandle New(std::string_view className, const HostValues& args) override;

    std::vector<Request> requests;
};

HostBridge& Host();                              // a RecordingHost unless another one was set
void SetHost(std::unique_ptr<HostBridge> host);  // null brings back a fresh RecordingHost

// Delivers an answer of the host; any thread may call this. In the next frame, `method` is called with `text` on
// each component that has it, on the first active object of that name.
void SendFromHost(std::string objectName, std::string method, std::string text);

// Returns the value as a T, or T() when it holds another type.
template <class T>
T HostAs(const HostValue& value) {
    const T* held = std::get_if<T>(&value);
    return held ? *held : T();
}

}  // namespace engine
