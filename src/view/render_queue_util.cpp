/*
 * `ChangeAllChild` ignores both arguments and does nothing but invoke `NOT_BUILT`.
 */
#include "view/render_queue_util.h"

#include "engine/log.h"

void VRN_RenderQueueUtil::ChangeAllChild(int, engine::Node*) { NOT_BUILT(); }
