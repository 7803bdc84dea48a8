/*
 * Steps the staged scene and hands tests the frame made from it, so that they can check what is
 * shown as plain data.
 */
#pragma once
#include "engine/interface/stage.h"
#include "engine/screen/frame_data.h"
#include "engine/services/json.h"

// Reads what the screen would show.
struct Shown : Stage {
    void TearDown() override {
        engine::ForgetFrames();
        Stage::TearDown();
    }
    engine::FrameData Frame() {
        Step();
        return *engine::MakeFrame();
    }
    static engine::Json Look(const engine::ShownItem& item) { return engine::Json::Parse(*item.look); }
};
