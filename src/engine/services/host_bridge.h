#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// The application around the client: its platform SDKs live on the other side of this bridge.
namespace engine {

class HostObject;
class HostListener;
using HostHandle = std::shared_ptr<HostObject>;
using HostValue = std::variant<std::monostate, bool, std::int32_t, std::int64_t, float, std::string, HostHandle,
                               std::shared_ptr<HostListener>>;
using HostValues = std::vector<HostValue>;

// An object that lives in the host.
class HostObject {
public:
    explicit HostObject(std::string className) : className(std::move(className)) {}
    virtual ~HostObject() = default;
    std::string className;
    // Of the objects that tests make up. `items` makes a list, read with "size" and "get".
    std::map<std::string, HostValue, std::less<>> fields;
    HostValues items;
};

// An object of ours that the host calls, maybe on a thread of its own: hand over with Post.
class HostListener {
public:
    virtual ~HostListener() = default;
    virtual void OnCall(std::string_view method, const HostValues& args) = 0;
};

// A target is an instance (a handle) or a class (its name). What fails in the host, be it that it has no such
// method, throws a std::runtime_error.
class HostBridge {
public:
    virtual ~HostBridge() = default;
    virtual HostHandle Activity() = 0;  // the application's current screen, which many calls take
    virtual HostValue Call(const HostValue& target, std::string_view method, const HostValues& args = {}) = 0;
    virtual HostValue Get(const HostValue& target, std::string_view field) = 0;
    virtual void Set(const HostValue& target, std::string_view field, const HostValue& value) = 0;
    virtual HostHandle New(std::string_view className, const HostValues& args = {}) = 0;
};

// A host that only remembers what it was asked, and gives fixed answers. What it is given for the interface thread
// (`runOnUiThread`) runs at once; where the notches are (`Device().notch`) it tells on a thread of its own, which
// has ended when `getNotchInfo` returns.
class RecordingHost : public HostBridge {
public:
    struct Request {
        enum Kind { kCall, kSet, kNew } kind;
        HostValue target;  // the class's name for kNew
        std::string name;  // of the method or field
        HostValues args;
        std::string Text() const;  // "doPay(6, 1, gold)"
    };
    using Answer = std::function<HostValue(const HostValues& args)>;

    RecordingHost();
    HostHandle Activity() override { return activity_; }
    HostValue Call(const HostValue& target, std::string_view method, const HostValues& args) override;
    HostValue Get(const HostValue& target, std::string_view field) override;
    void Set(const HostValue& target, std::string_view field, const HostValue& value) override;
    HostHandle New(std::string_view className, const HostValues& args) override;

    std::vector<Request> requests;
    // By "class.method", else by method alone; others answer nothing. One that throws is a call that fails.
    std::map<std::string, Answer, std::less<>> answers;

private:
    HostHandle activity_;
};

HostBridge& Host();                              // a RecordingHost unless another one was set
void SetHost(std::unique_ptr<HostBridge> host);  // null brings back a fresh RecordingHost

// How the host answers, on any thread: in the next frame each component of the named object that has the method
// gets the text.
void SendFromHost(std::string objectName, std::string method, std::string text);

// The value as the given type; T() when it is of another one.
template <class T>
T HostAs(const HostValue& value) {
    const T* held = std::get_if<T>(&value);
    return held ? *held : T();
}

}  // namespace engine
