/*
 * Checks two ways of finding a path on small maps drawn as text. The way point finder goes
 * straight to the goal if nothing is between, else over linked way points, and leaves its start
 * out of the path; the grid finder searches the cells themselves, with two searches that must
 * agree. Both work on the map entered last, so a door can be closed only after Enter. Rows are
 * drawn from the highest z down to z 0, '#' is a blocked cell, and a path ends at the corner of
 * the goal's cell with the lowest x and z.
 */
#include <random>
#include <set>

#include "kit/map_world.h"

using engine::Vec3;

namespace {

using Path = std::vector<Vec3>;

class PathFinder : public MapWorld {
protected:
    Path Find(char from, char to) { return VRN_WayPointPathFinder().FindPath(At(from), At(to)); }
    Vec3 Corner(char mark) { return At(mark) - Vec3(0.5f, 0, 0.5f); }
};

TEST_F(PathFinder, GoesStraightWhenNothingIsBetween) {
    EXPECT_EQ(VRN_WayPointPathFinder().FindPath({}, {1, 0, 1}), Path());  // no map is loaded
    auto* hill = engine::NewObject("Hill")->Add<engine::HeightCollider>();
    hill->object()->layer = engine::LayerOf("ground");
    hill->columns = 3;
    hill->cell = 2;
    // The samples lie 2 apart, so the height at a sample is x + z. The cell of 'b' has its corner
    // at (2, 2), where the middle sample gives the path's y, 4.
    hill->heights = {0, 2, 4, 2, 4, 6, 4, 6, 8};
    Enter({"..b.",  //
           "...#",  //
           "a..."});
    EXPECT_EQ(Find('a', 'b'), Path{Vec3(2, 4, 2)});
    // A blocked goal gives an empty path, not a way to the nearest free cell.
    EXPECT_EQ(Find('a', '#'), Path());
}

TEST_F(PathFinder, FollowsWayPointsAroundWalls) {
    Enter({"1..2...3",  //
           "........",  //
           ".######.",  //
           "c4a.#b.5"},
          {"12", "23", "14", "35"});
    // The wall hides 1 from 'a', so the path has to begin with 4.
    EXPECT_EQ(Find('a', 'b'), (Path{At('4'), At('1'), At('2'), At('3'), At('5'), Corner('b')}));
    // 'c' is beside 4, but the direct line to 1 is clear, too.
    EXPECT_EQ(Find('c', 'b'), (Path{At('1'), At('2'), At('3'), At('5'), Corner('b')}));
    EXPECT_EQ(Find('b', 'c'), (Path{At('5'), At('3'), At('2'), At('1'), Corner('c')}));

    // A door closes between the points.
    grid().GetNodeByPosition(Vec3(0.5f, 0, 1.5f)).canWalk = false;
    // The closed cell was the only gap at the left end of the wall, so 'a' is cut off from the
    // upper rows.
    EXPECT_EQ(Find('a', 'b'), Path());
}

TEST_F(PathFinder, TakesTheShorterWay) {
    Enter({"...2....3.",  // 3 is nearer to the goal than 2, but the way over it is longer
           "..........",  //
           "..........",  //
           "1..#..4..."},
          {"12", "2>4", "13", "3>4"});
    // Over 2 the way is 4.2 + 4.2 = 8.5 long, over 3 it is 8.5 + 3.6 = 12.1. Point 1 is left out
    // because the walk starts on it.
    EXPECT_EQ(Find('1', '4'), (Path{At('2'), Corner('4')}));
}

// In whatever order the point lists its neighbours.
TEST_F(PathFinder, TakesTheFirstPointOfTheMapIfWaysHaveTheSameLength) {
    for (const auto& [first, second] : {std::pair("12", "13"), {"13", "12"}}) {
        Enter({"...2...",  //
               ".......",  //
               "1..#..4",  //
               ".......",  //
               "...3..."},
              {first, second, "24", "34"});
        // Each of the four links is sqrt(9 + 4) = 3.6 long, so the length can't decide between 2
        // and 3.
        EXPECT_EQ(Find('1', '4'), (Path{At('2'), Corner('4')})) << first;
    }
}

TEST_F(PathFinder, AvoidsWayPointsInClosedDoors) {
    Enter({"..#..",  //
           "a.1.b",  // the door
           "..#..",  //
           "..#..",  //
           "2...3"},
          {"23"});
    const auto close = [&](bool closed) { grid().GetNodeByPosition(At('1')).canWalk = !closed; };
    close(true);
    // Point 1 has no links, so the detour has to use the link between 2 and 3.
    EXPECT_EQ(Find('a', 'b'), (Path{At('2'), At('3'), Corner('b')}));
    close(false);
    EXPECT_EQ(Find('a', 'b'), Path{Corner('b')});

    // Links lead through the door, too.
    Enter({"a.#.b",  //
           "1.2.3",  //
           "..#.."},
          {"12", "23"});
    grid().GetNodeByPosition(At('2')).canWalk = false;
    // The links are still in the map's data; it is the blocked cell under 2 that breaks the way.
    EXPECT_EQ(Find('a', 'b'), Path());
}

TEST_F(PathFinder, NeedsLinksAndWayPointsInSight) {
    Enter({"1.#.2",  //
           "a.#.b"});
    // 'a' sees 1 and 'b' sees 2, but without a link nothing joins the two halves.
    EXPECT_EQ(Find('a', 'b'), Path());
    Enter({"a.#.b"});
    EXPECT_EQ(Find('a', 'b'), Path());
    Enter({"...1...",  //
           "...#...",  //
           "a..#..b"});
    EXPECT_EQ(Find('a', 'b'), (Path{At('1'), Corner('b')}));  // the nearest point to both
    Enter({"1..2..",                                          //
           "a..#.b"},
          {"12"});
    EXPECT_EQ(Find('a', 'b'), (Path{At('2'), Corner('b')}));  // 1 is nearer to 'a', which also sees 2
}

// The room's only way point, 3, is the nearest one to 'a', who stands in front of the open door. It names itself,
// has a link in one direction only, or one to another point of the room.
TEST_F(PathFinder, LeadsToAndFromARoomWhosePointLacksLinks) {
    for (const auto& links : std::vector<std::vector<std::string>>{{"33"}, {"3>2"}, {"2>3"}, {"34"}}) {
        SCOPED_TRACE(links[0]);
        Enter({"1....2..####",  //
               ".####...a3c4",  //
               "b####...####"},
              {"12", links[0]});
        for (const char place : {'a', 'c'}) {
            for (const Path& path : {Find(place, 'b'), Find('b', place)}) {
                // Leaves the test on an empty path, since back() below needs at least one point.
                ASSERT_FALSE(path.empty()) << place;
                // The longest way needed has four points: from 'c' over 3, 2 and 1 to the corner
                // of 'b'. More would mean a detour into the room's dead end.
                EXPECT_LE(path.size(), 4u) << place;
            }
            EXPECT_EQ(Find(place, 'b').back(), Corner('b'));
            EXPECT_EQ(Find('b', place).back(), Corner(place));
        }
    }
}

// ---- on the grid, without way points

class GridPathFinder : public MapWorld {
protected:
    // One finder serves all searches of a test, so anything left over from one search would show
    // in the next.
    VRN_AStarPathFinder finder;
};

TEST_F(GridPathFinder, JumpsEndWhereAPathMayTurn) {
    Enter({".........",  //
           "..###....",  //
           "a........",  //
           ".........",  //
           "....b...."});
    const auto cell = [&](char mark) -> VRN_Node& { return grid().GetNodeByPosition(At(mark)); };
    const auto place = [&](const VRN_Node* node) {
        return node ? std::pair(int(node->x), int(node->y)) : std::pair(-1, -1);
    };
    // The jump runs below the wall and stops under its last cell, x 4, because from there a path
    // can turn up behind the wall.
    EXPECT_EQ(place(grid().JPSJump(cell('a'), 1, 0, cell('b'))), std::pair(4, 2));  // the wall's end
    // Upwards there is only the map's edge: no turn and no goal, hence no node.
    EXPECT_EQ(place(grid().JPSJump(cell('a'), 0, 1, cell('b'))), std::pair(-1, -1));
    // The diagonal goes over (1, 1) to (2, 0), from where a straight run along the row meets 'b'
    // at (4, 0).
    EXPECT_EQ(place(grid().JPSJump(cell('a'), 1, -1, cell('b'))), std::pair(2, 0));  // then 'b' is straight ahead
}

TEST_F(GridPathFinder, SmoothsPathsAroundWalls) {
    Enter({"..........",  //
           ".########.",  //
           "..a....#b."});
    const Vec3 half(0.5f, 0, 0.5f);
    for (const Path& path : {finder.FindPath(At('a'), At('b')), finder.FindPathByAStar(At('a'), At('b'))}) {
        // Without diagonals the way takes 2 + 2 + 9 + 2 + 1 = 16 steps from cell to cell; a
        // smoothed path keeps little more than its corners.
        ASSERT_GE(path.size(), 4u);
        EXPECT_LE(path.size(), 6u);
        // Unlike the way point finder, a search on the grid also returns the start.
        EXPECT_EQ(path.front(), At('a') - half);
        EXPECT_EQ(path.back(), At('b') - half);
    }
    // With a clear line the path is the goal alone, without the start.
    EXPECT_EQ(finder.FindPath(At('a'), At('a') + Vec3(2, 0, 0)), Path{At('a') + Vec3(2, 0, 0) - half});
    EXPECT_EQ(finder.FindPath(At('a'), At('#')), Path());
}

// Both searches end on any map, and find a path exactly when there is one.
TEST_F(GridPathFinder, FindsAPathWheneverThereIsOne) {
    // The fixed seed repeats the same maps in each run, which the totals at the end rely on.
    std::mt19937 random(7);
    int reached = 0, hidden = 0;
    for (int round = 0; round < 60; ++round) {
        const int size = 24;
        std::vector<std::string> rows(size, std::string(size, '.'));
        // The share of walls goes through 30, 39, 48, 57 and 66 percent, from open maps to maps
        // full of closed pockets.
        for (auto& row : rows)
            for (char& sign : row)
                if (int(random() % 100) < 30 + round % 5 * 9) sign = '#';
        Enter(rows);
        for (int pair = 0; pair < 20; ++pair) {
            const auto any = [&] { return int(random() % size); };
            VRN_Node& from = grid().At(any(), any());
            VRN_Node& to = grid().At(any(), any());
            // Pairs in direct sight are skipped, as they need no search.
            if (!from.canWalk || !to.canWalk || !grid().HasBarrier(from, to)) continue;

            // A plain flood fill from the start tells whether the goal can be reached,
            // independently of both finders. A cell is pushed only when it is first seen, so the
            // fill ends.
            std::vector<VRN_Node*> open{&from};
            std::set<VRN_Node*> seen{&from};
            while (!open.empty()) {
                VRN_Node* at = open.back();
                open.pop_back();
                for (VRN_Node* next : grid().GetSurroundNodes(*at))
                    if (next->canWalk && seen.insert(next).second) open.push_back(next);
            }
            const auto middle = [&](const VRN_Node& node) {
                const engine::Vec2 center = grid().Center(node);
                return Vec3(center.x, 0, center.y);
            };
            const bool isThere = seen.contains(&to);
            ++(isThere ? reached : hidden);
            for (const Path& path :
                 {finder.FindPath(middle(from), middle(to)), finder.FindPathByAStar(middle(from), middle(to))}) {
                EXPECT_EQ(!path.empty(), isThere);
                if (isThere && !path.empty()) {
                    EXPECT_EQ(path.back(), Vec3(to.position.x, 0, to.position.y));
                }
            }
        }
    }
    // Both outcomes must be frequent among the at most 60 * 20 = 1200 pairs, else the comparison
    // above would prove little.
    EXPECT_GT(reached, 100);
    EXPECT_GT(hidden, 40);
}

}  // namespace
