#include "app/ui/widgets/ListViewForSelectList.h"

#include "tests/support/ShellTest.h"

#include <optional>

using namespace engine;

namespace {

using Exclusions = std::vector<std::vector<unsigned>>;

/// Rows are 100 high, under one another from y = 0.9 * (1138 - 80).
class ListViewForSelectListTest : public ShellTest {
protected:
    void open(int count, Exclusions exclusions, std::vector<int> selected) {
        std::vector<std::string> texts;
        std::vector<unsigned> ids;
        for (int i = 0; i < count; ++i) {
            texts.push_back("Choice " + std::to_string(i));
            ids.push_back(static_cast<unsigned>(i) + 10);
        }
        exclusions.resize(texts.size());
        reported.reset();
        list = ListViewForSelectList::create(scene, texts, std::move(exclusions), ids, std::move(selected),
                                             [this](std::vector<int> result) { reported = std::move(result); });
        host().refresh(2);
    }

    /// The row after the last one is "Done".
    void tapRow(int row) {
        tap({320, 952 - 50 - 100 * static_cast<float>(row)});
        host().refresh();
    }

    RefPtr<ListViewForSelectList> list;
    std::optional<std::vector<int>> reported;
};

} // namespace

TEST_F(ListViewForSelectListTest, ReportsTheTickedRowsInTheirOrder) {
    open(4, {}, {0});
    for (const int row : {3, 1, 2, 0, 4})
        tapRow(row);
    EXPECT_EQ(reported, (std::vector{1, 2, 3}));
    EXPECT_FALSE(list->getParent());
}

TEST_F(ListViewForSelectListTest, RowsExcludeOneAnother) {
    const struct {
        const char* what;
        Exclusions exclusions;
        std::vector<int> selected;
        std::vector<int> taps;
        std::vector<int> result;
    } CASES[] = {
        {"a blocked row can't be ticked", {{11}, {10}}, {0}, {1}, {0}},
        {"until the other is unticked", {{11}, {10}}, {0}, {0, 1, 0}, {1}},
        {"unless it excludes nothing itself", {{11}}, {0}, {1}, {0, 1}},
        {"a tick unticks what it excludes", {{11}}, {1}, {0}, {0}},
        {"a row stays blocked while one that excludes it is ticked", {{12}, {12}, {10}}, {0, 1}, {0, 2}, {1}},
        {"unknown rows are left out", {{99}}, {-1, 7, 1}, {0}, {0, 1}},
    };
    for (const auto& [what, exclusions, selected, taps, result] : CASES) {
        open(3, exclusions, selected);
        for (const int row : taps)
            tapRow(row);
        tapRow(3);
        EXPECT_EQ(reported, result) << what;
    }
}

TEST_F(ListViewForSelectListTest, TouchBesideTheListReportsNothing) {
    open(3, {}, {0});
    tap({20, 300});
    EXPECT_FALSE(list->getParent());
    EXPECT_FALSE(reported);
}

TEST_F(ListViewForSelectListTest, SingleChoiceShowsTheSelectedRowAndClosesWithATap) {
    for (const int count : {1, 12}) {
        auto single = makeRef<ListViewForSelectList>();
        single->init();
        single->loadList(
            std::vector<std::string>(static_cast<std::size_t>(count), "Row"), {}, {}, {50},
            [this](std::vector<int> result) { reported = std::move(result); }, true);
        scene->addChild(single);
        host().refresh(3);
        tapRow(count == 1 ? 0 : 6); // scrolled to the end, the seventh row of the view is the last of the list
        EXPECT_EQ(reported, std::vector{count - 1});
        EXPECT_FALSE(single->getParent());
    }
}
