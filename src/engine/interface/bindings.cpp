// Registers the interface classes for scripts and templates.
#include "engine/interface/shortcut.h"
#include "engine/interface/widgets.h"
#include "engine/objects/class.h"

namespace engine {
namespace {

// Registers the methods of a list of callbacks, such as "AddOnClick(f)", "RemoveOnClick(f)" and "ClearOnClick()".
// The last one removes only the callbacks of scripts: native ones play the sound of a click, for example.
template <auto List, class T, class... A>
void Listeners(Class<T>& c, const std::string& name, DelegateList<A...> T::*) {
    using Callback = Delegate<void(A...)>;
    // The list is passed twice: the unnamed argument lets the compiler deduce `T` and `A`, while
    // the template argument `List` is known inside the lambdas without a capture.
    c.Method("Add" + name, [](T& self, const Callback& callback) { (self.*List).Add(callback); });
    c.Method("Remove" + name, [](T& self, const Callback& callback) { (self.*List).Remove(callback); });
    c.Method("Clear" + name, [](T& self) {
        auto& list = self.*List;
        // Callbacks are removed during the walk, so `Each` has to cope with a list that shrinks
        // under it.
        list.Each([&](const Callback& callback) {
            if (callback.Script()) list.Remove(callback);
        });
    });
}

}  // namespace

// `Graphic` is registered before `Text`, `Image` and `RawImage`, which name it as their base. Keep
// a base ahead of its derived classes when adding more.
void RegisterInterface(Registry& registry) {
    auto canvas = registry.Begin<Canvas>("Canvas").Base<Component>();
    MEMBERS(canvas, Template, sortingOrder, overrideSorting);
    // These go through setters because each one places the canvas again. Reading `referenceSize`
    // during a zoom gives the divided width: 1000 at a zoom of 1.25 reads as 800.
    canvas.Property("planeDistance", &Canvas::planeDistance, &Canvas::SetPlaneDistance, kAll)
        .Property("camera", &Canvas::camera, &Canvas::SetCamera, kAll)
        .Property("referenceSize", &Canvas::referenceSize, &Canvas::SetReferenceSize, kAll)
        .Property("match", &Canvas::match, &Canvas::SetMatch, kAll)
        .Property("expands", &Canvas::expands, &Canvas::SetExpands, kAll);
    // Both are computed from the camera or the screen on each read, so there is no setter to
    // offer.
    MEMBERS(canvas, Property, scaleFactor, pixelSize);
    registry.Begin<Raycaster>("Raycaster").Base<Component>();
    auto canvasGroup = registry.Begin<CanvasGroup>("CanvasGroup").Base<Component>();
    // Plain fields are enough for `interactable`: the function `Interactable` reads it afresh from
    // each group whenever it is asked.
    MEMBERS(canvasGroup, Template, alpha, blocksRaycasts, interactable);
    auto graphic = registry.Begin<Graphic>("Graphic").Base<Component>();
    // The basic triangles carry a copy of `color`, so a new colour reaches `triangles()` only with
    // the next `Rebuild`.
    MEMBERS(graphic, Template, color, material, raycastTarget);
    MEMBERS(graphic, Property, rect);
    auto text = registry.Begin<Text>("Text").Base<Graphic>();
    MEMBERS(text, Template, text, fontSize, largestSize, lineSpacing, alignment, richText, font);
    MEMBERS(text, Property, preferredWidth, preferredHeight);
    auto image = registry.Begin<Image>("Image").Base<Graphic>();
    MEMBERS(image, Template, sprite, fillAmount, keepsShape, covers, raised);
    // Does nothing while the image has no sprite or its node has no rectangle.
    MEMBERS(image, Method, SetNativeSize);
    auto rawImage = registry.Begin<RawImage>("RawImage").Base<Graphic>();
    MEMBERS(rawImage, Template, texture, uvRect);
    MEMBERS(rawImage, Method, SetNativeSize);
    registry.Begin<Outline>("Outline").Base<Component>().Template("color", &Outline::color);

    auto pointer = registry.Begin<PointerEvent>("PointerEvent");
    MEMBERS(pointer, Field, pointer, position, movement, camera, pressed, cancelled);
    // The builder stays in a variable because `Listeners` takes it by non-const reference, which
    // can't bind to a temporary.
    auto button = registry.Begin<Button>("Button");
    button.Base<Component>();
    MEMBERS(button, Template, interactable);
    MEMBERS(button, Method, Click);
    // Computed by a free function instead of a member of `Button`, and without a setter.
    button.Property("isPressed", &IsPressed);
    Listeners<&Button::onClick>(button, "OnClick", &Button::onClick);
    // Templates call it `key`, while the class calls it `name`; the value is passed through
    // `SetName`.
    registry.Begin<Shortcut>("Shortcut")
        .TemplatesOnly()
        .Base<Component>()
        .Property("key", &Shortcut::name, &Shortcut::SetName, kTemplate);
    auto toggle = registry.Begin<Toggle>("Toggle");
    toggle.Base<Component>();
    MEMBERS(toggle, Template, interactable);
    toggle.Property("isOn", &Toggle::isOn, &Toggle::SetIsOn, kAll);
    Listeners<&Toggle::onValueChanged>(toggle, "OnValueChanged", &Toggle::onValueChanged);
    auto input = registry.Begin<InputField>("InputField");
    input.Base<Component>();
    MEMBERS(input, Template, interactable, characterLimit, byteLimit, keepsEntry);
    MEMBERS(input, Method, BeginEdit, EndEdit);
    input.Property("text", &InputField::text, &InputField::SetText, kAll);
    input.StaticProperty("edited", &InputField::Edited);
    // Each call adds three methods, so these three lists give scripts nine, from
    // `AddOnValueChanged` to `ClearOnSubmit`.
    Listeners<&InputField::onValueChanged>(input, "OnValueChanged", &InputField::onValueChanged);
    Listeners<&InputField::onEndEdit>(input, "OnEndEdit", &InputField::onEndEdit);
    Listeners<&InputField::onSubmit>(input, "OnSubmit", &InputField::onSubmit);
    auto scroll = registry.Begin<ScrollView>("ScrollView");
    scroll.Base<Component>();
    MEMBERS(scroll, Template, viewport, content, horizontal, vertical);
    // No `kAll` here, unlike `text` and `isOn` above, so the default of `Property` applies to both
    // positions.
    scroll.Property("verticalPosition", &ScrollView::verticalPosition, &ScrollView::SetVerticalPosition)
        .Property("horizontalPosition", &ScrollView::horizontalPosition, &ScrollView::SetHorizontalPosition);
    MEMBERS(scroll, Method, StopMovement);
    Listeners<&ScrollView::onValueChanged>(scroll, "OnValueChanged", &ScrollView::onValueChanged);
}

}  // namespace engine
