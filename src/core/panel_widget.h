#pragma once
#include "engine/objects/object.h"

// The base of widgets that work only while the player can see them. A closed panel stays active, so its widgets
// can't rely on `OnActivate` and `OnDeactivate`: they override `OnShown` and `OnHidden` instead. A widget is shown
// while it is active and enabled and its panel, if it has one, is shown.
class PanelWidget : public engine::Component {
public:
    virtual void OnShown() {}
    virtual void OnHidden() {}

    void OnActivate() override { SetShown(IsPanelShown()); }
    void OnDeactivate() override { SetShown(false); }
    void FollowPanel();  // called when the panel is shown or hidden
    bool IsShown() const { return isShown_; }

private:
    bool IsPanelShown() const;  // in ui/panels/panel_base.cpp
    void SetShown(bool shown);
    bool isShown_ = false;
};
