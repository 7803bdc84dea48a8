/*
 * Checks the grid of walkable cells: which cell lies under a point, which files are accepted,
 * whether a wall is between two cells, and where an actor's step ends. Enter builds a map from
 * text and EnterFiles from raw file contents, and the checks then read the grid through data() and
 * grid(). LineSegementDection stops before a wall or, if it may slide, turns to a free
 * neighbouring cell. It remembers a slide from call to call, so the order of calls matters, and a
 * test that needs a fresh start first makes a call without sliding.
 */
#include <limits>

#include "assets/update_settings.h"
#include "assets/update_state.h"
#include "engine/services/package.h"
#include "kit/map_world.h"

using engine::Vec3;

namespace {

class WalkGrid : public MapWorld {};

TEST_F(WalkGrid, FindsTheCellUnderAPoint) {
    // Without a grid no point counts as blocked.
    EXPECT_FALSE(data().IsBlocked({3, 0, 3}));  // no map yet
    Enter({"..#.",                              //
           "#..."},
          {}, 0.5f);
    const struct {
        float x, z;
        bool blocked;
        // Even a point outside the map gets a cell, so looking up a node never says whether the
        // point is on the map; IsBlocked does. With cells of 0.5, x 2.1 is past the last column,
        // 3: it is blocked, yet yields cell 3.
        int cellX, cellZ;  // the nearest cell
    } cases[] = {
        {0.6f, 0.2f, false, 1, 0}, {0.4f, 0.2f, true, 0, 0},   {1.4f, 0.9f, true, 2, 1},
        {2.1f, 0.2f, true, 3, 0},  {0.7f, -0.4f, false, 1, 0},  // just outside counts as the first row
        {0.7f, -0.5f, true, 1, 0}, {-9, 9, true, 0, 1},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(data().IsBlocked({c.x, 7, c.z}), c.blocked) << c.x << " " << c.z;
        const VRN_Node& cell = grid().GetNodeByPosition(Vec3(c.x, 7, c.z));
        EXPECT_EQ(std::pair(int(cell.x), int(cell.y)), std::pair(c.cellX, c.cellZ)) << c.x << " " << c.z;
    }
    // A node's position is its lowest corner, 3 * 0.5 and 1 * 0.5, not its centre.
    EXPECT_EQ(grid().At(3, 1).position, engine::Vec2(1.5f, 0.5f));

    const int here = MapMgr::Instance()->EnterMapId;
    EXPECT_EQ(data().GetNearPoint(here, {0.7f, 1, 0.2f}), Vec3(0.7f, 1, 0.2f));
    EXPECT_EQ(data().GetNearPoint(here, {0.2f, 1, 0.2f}), std::nullopt);
    // The point is blocked on the loaded grid, but that grid says nothing about another map, so
    // the point comes back unchecked.
    EXPECT_EQ(data().GetNearPoint(here + 1, {0.2f, 1, 0.2f}), Vec3(0.2f, 1, 0.2f));
    ++MapMgr::Instance()->EnterMapId;
    EXPECT_EQ(data().GetNearPoint(here + 1, {0.2f, 1, 0.2f}), Vec3(0.2f, 1, 0.2f)) << "its grid isn't loaded yet";
}

TEST_F(WalkGrid, DamagedFilesCountAsMissing) {
    const float nan = std::numeric_limits<float>::quiet_NaN(), huge = std::numeric_limits<float>::infinity();
    const std::string six(6, '\0');
    // The first two numbers are the map's extents, the third is the size of a cell, and the file
    // needs one byte per cell. Two negative extents, or a negative size, still multiply to 6 cells
    // and match the six bytes, so the signs need a check of their own. A size of 1e-30 gives more
    // cells than an int can count, and a size of 4 leaves no whole cell.
    for (const std::string& file :
         {std::string(), GridFile(3, 2, 1, "").substr(0, 19), GridFile(3, 2, 1, six.substr(1)),
          GridFile(3, 2, nan, six), GridFile(3, 2, huge, six), GridFile(3, 2, 0, six), GridFile(3, 2, -1, six),
          GridFile(-3, -2, 1, six), GridFile(0, 2, 1, six), GridFile(3, 2, 1e-30f, six), GridFile(3, 2, 4, six)}) {
        // A good map comes first, so that its grid has to be dropped and can't pass for that of
        // the damaged file.
        Enter({"..."});
        ASSERT_TRUE(data().SceneGrid());
        EnterFiles(file, "");
        ExpectErrors(1);
        EXPECT_FALSE(data().SceneGrid());
        EXPECT_FALSE(data().SceneWayPoint());
    }
    LuaMgr::DoString("maps[99] = {path = 'forgotten'}");
    MapMgr::Instance()->EnterMapId = 99;
    data().LoadSceneData();
    ExpectErrors(1);  // nobody can walk: the log tells the designer which file is missing
    EXPECT_FALSE(data().SceneGrid());
    // A bad way point file costs only its points: the grid stays, and the list of points exists
    // but is empty.
    EnterFiles(GridFile(3, 2, 1, six), "<point><p id=\"none\"/></point>");
    ExpectErrors(1);
    EXPECT_TRUE(data().SceneGrid());
    EXPECT_TRUE(data().SceneWayPoint()->Points().empty());
    EnterFiles(GridFile(5, 5, 2, std::string(4, '\0')), "");  // cells that don't fit are left out
    // An extent of 5 holds 5 / 2 = 2 whole cells, so 2 * 2 = 4 bytes are enough.
    EXPECT_EQ(grid().width(), 2);
}

// Otherwise nobody could ever walk on that map again.
TEST_F(WalkGrid, DamagedDownloadsAreFetchedAgain) {
    // The package carries the id after the current one, because EnterFiles below goes on to the
    // next map.
    const std::string package =
        engine::Format("assets/resources/data/mapdata/grid{0}.text", MapMgr::Instance()->EnterMapId + 1);
    const auto file = ABCommon::Instance()->ABListPath().parent_path() / package;
    engine::PackageWriter writer;
    writer.Add(package, engine::AssetKind::Text, {'?'});
    ASSERT_TRUE(engine::WriteFileAtomically(file, writer.Finish()));
    const auto packet = std::make_shared<VRN_ABPacketData>(0, 0, 1);
    packet->Files = {package};
    VRN_ABStateMgr& states = *VRN_ABStateMgr::Instance();
    states.AddConfig(packet);
    // The package has to be known as downloaded, with its digest on record, before the map is
    // entered and finds the single byte in it.
    states.SetState(packet->PacketName, FileState::DOWNLOADED);
    states.SetDigest(package, "the digest of the published file");
    EnterFiles("", "");
    EXPECT_FALSE(std::filesystem::exists(file));
    ExpectErrors(2);
}

TEST_F(WalkGrid, FindsBarriersBetweenCells) {
    Enter({"a......b",  //
           "..#.....",  //
           "c......d",  //
           "#......#",  //
           "e#f....."});
    // Looks in both directions, since the answer mustn't depend on the end from which the line is
    // followed.
    const auto barrier = [&](char from, char to) {
        const bool there = grid().HasBarrier(grid().GetNodeByPosition(At(from)), grid().GetNodeByPosition(At(to)));
        const bool back = grid().HasBarrier(grid().GetNodeByPosition(At(to)), grid().GetNodeByPosition(At(from)));
        EXPECT_EQ(there, back) << from << to;
        return there;
    };
    // The line from 'a' to 'f' passes between the blocked cells: it is at x 1 to 1.25 in the row
    // of the upper one, which starts at x 2, and beyond x 1.75 in the row of the lower one, which
    // ends at x 1.
    for (const char* clear : {"ab", "cd", "aa", "ac", "bd", "af"})
        EXPECT_FALSE(barrier(clear[0], clear[1])) << clear;
    // From 'a' to 'd' the line has sunk to z 3.93 at x 2.5, which is inside the blocked cell.
    for (const char* hidden : {"ef", "ec", "ad"}) EXPECT_TRUE(barrier(hidden[0], hidden[1])) << hidden;
}

TEST_F(WalkGrid, AWallBlocksWhateverTheSizeOfTheCells) {
    constexpr int kCells = 40, kWall = 17;
    const std::string row = std::string(kWall, '.') + "#" + std::string(kCells - kWall - 1, '.');
    // Sizes such as 0.2 and 0.3 have no exact binary value, so rounding could carry a line past a
    // cell or into the next one.
    for (const float size : {0.2f, 0.3f, 0.4f, 0.5f, 0.6f, 1.0f}) {
        Enter(std::vector<std::string>(kCells, row), {}, size);
        const auto at = [&](int x, int z) {
            return grid().GetNodeByPosition({(float(x) + 0.5f) * size, 0, (float(z) + 0.5f) * size});
        };
        // Counts lines that pass through the wall, and lines that end in the column before it but
        // are reported as blocked. Both must stay 0 for all 40 * 40 pairs of rows.
        int open = 0, closed = 0;
        for (int from = 0; from < kCells; ++from)
            for (int to = 0; to < kCells; ++to) {
                open += !grid().HasBarrier(at(2, from), at(35, to));
                closed += grid().HasBarrier(at(2, from), at(kWall - 1, to));
            }
        EXPECT_EQ(open, 0) << size;
        EXPECT_EQ(closed, 0) << size;
    }
}

TEST_F(WalkGrid, ReachEndsBeforeTheWall) {
    Enter({".....#...",  //
           "a....#...",  //
           ".....#..."});
    const auto reach = [&](Vec3 from, Vec3 to) { return data().LineSegementDection(from, to, false); };
    // The reach goes in tenths of the way, here 0.8 each: 0.5 + 5 * 0.8 = 4.5 is free, the next at
    // 5.3 is in the wall. The height stays that of the start.
    EXPECT_EQ(reach({0.5f, 3, 1.5f}, {8.5f, 9, 1.5f}).point, Vec3(4.5f, 3, 1.5f));
    EXPECT_EQ(reach({0.5f, 3, 1.5f}, {4.5f, 9, 1.5f}).point, Vec3(0.5f + 0.4f * 9, 3, 1.5f));  // nine tenths
    // The first tenth, at 5.4, is already in the wall, so the actor doesn't move.
    EXPECT_EQ(reach({4.9f, 3, 1.5f}, {9.9f, 3, 1.5f}).point, Vec3(4.9f, 3, 1.5f));
    EXPECT_EQ(reach({-5, 3, 1.5f}, {-9, 3, 1.5f}).point, Vec3(-5, 3, 1.5f));
    EXPECT_FALSE(reach({4.9f, 3, 1.5f}, {9.9f, 3, 1.5f}).isSlide);
}

TEST_F(WalkGrid, SlidesAlongWallsInOneDirection) {
    Enter({"..#..",  //
           ".s#..",  //
           ".####",  //
           "....."});
    const auto slide = [&](Vec3 from, Vec3 towards) {
        return data().LineSegementDection(from, from + towards, true);
    };
    // Straight ahead and ahead to the left are walls; left is free.
    WalkReach reach = slide(At('s'), {5, 0, 0.1f});
    EXPECT_TRUE(reach.isSlide);
    EXPECT_EQ(reach.point, Vec3(1.5f, 0, 3.5f));
    // The slide continues along the wall, although the joystick still points into it.
    reach = slide({1.5f, 0, 2.9f}, {5, 0, -0.1f});
    EXPECT_EQ(reach.point, Vec3(1.5f, 0, 3.5f));
    // One step without a wall ends the slide.
    EXPECT_FALSE(slide(At('s'), {-1, 0, 0}).isSlide);
    // With the slide forgotten, the slight lean to the right counts. Ahead, both cells ahead to
    // the sides and the one on the right are walls, and the cell behind to the right is tried
    // before the free one on the left.
    EXPECT_EQ(slide(At('s'), {5, 0, -0.1f}).point, Vec3(0.5f, 0, 1.5f));

    Enter({"###",  //
           "#s#",  //
           "###"});
    data().LineSegementDection(At('s'), At('s'), false);
    reach = slide(At('s'), {5, 0, 0});
    // An actor that is walled in still counts as sliding, although it stays where it is.
    EXPECT_TRUE(reach.isSlide);
    EXPECT_EQ(reach.point, At('s'));
}

// An actor may be on blocked cells, because a door has closed on it.
TEST_F(WalkGrid, LeavesBlockedCellsOnTheShortWay) {
    Enter({".......",  //
           "#######",  //
           "#######",  //
           "###b###",  //
           "###a###",  //
           "......."});
    // Enter makes cells with letters walkable, so these two are closed afterwards.
    for (const char mark : {'a', 'b'}) grid().GetNodeByPosition(At(mark)).canWalk = false;
    const struct {
        char from;
        float towardsX, towardsZ, reachedZ;
    } cases[] = {
        {'a', 0, -1, 0.5f}, {'a', 1, 0.1f, 0.5f}, {'a', 0, 1, 0.5f},  // not deeper into the wall
        {'b', 0, -1, 0.5f}, {'b', 0, 1, 5.5f},                        // both ways are almost equally long
    };
    // From 'a' the free row below is one cell away and the one above four, so it goes down even
    // when steered up. From 'b' it is two against three, and the steering decides.
    for (const auto& c : cases) {
        Vec3 at = At(c.from);
        for (int step = 0; step < 9 && data().IsBlocked(at); ++step)
            at = data().LineSegementDection(at, at + Vec3(c.towardsX, 0, c.towardsZ), true).point;
        // Half a cell of tolerance accepts any z within the free row.
        EXPECT_NEAR(at.z, c.reachedZ, 0.5f) << c.from << " " << c.towardsX << " " << c.towardsZ;
    }
}

// Blocks the cells ahead one after the other, and checks where the step goes instead.
TEST_F(WalkGrid, TurnsToTheNearestFreeCell) {
    const struct {
        Vec3 towards;
        // Straight along an axis the two sides take turns. With a lean, as in the third case, the
        // side it leans to comes first: 45 and 90 degrees there, then 45 on the other side, then
        // 135.
        std::vector<Vec3> order;
    } cases[] = {
        {{-9, 0, 0}, {{-1, 0, 0}, {-1, 0, -1}, {-1, 0, 1}, {0, 0, -1}, {0, 0, 1}}},
        {{0, 0, 9}, {{0, 0, 1}, {1, 0, 1}, {-1, 0, 1}, {1, 0, 0}, {-1, 0, 0}}},
        {{9, 0, 8}, {{1, 0, 0}, {1, 0, 1}, {0, 0, 1}, {1, 0, -1}, {-1, 0, 1}}},
        {{-9, 0, -9}, {{-1, 0, -1}, {-1, 0, 0}, {0, 0, -1}, {-1, 0, 1}, {1, 0, -1}}},
    };
    for (const auto& c : cases) {
        Enter({"...", ".s.", "..."});
        const auto turn = [&] {
            data().LineSegementDection(At('s'), At('s'), false);  // forgets the last slide
            // The step is so short that it stays in its cell.
            return data().LineSegementDection(At('s'), At('s') + c.towards * 0.01f, true).point;
        };
        for (Vec3 step : c.order) {
            // The result is the centre of the neighbouring cell, a whole cell away, although the
            // step itself is about a tenth of that.
            EXPECT_EQ(turn(), At('s') + step);
            grid().GetNodeByPosition(At('s') + step).canWalk = false;
        }
        // Three neighbours are still free, but they aren't among the five candidates, so the actor
        // stays.
        EXPECT_EQ(turn(), At('s'));
    }
}

}  // namespace
