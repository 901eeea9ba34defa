#include "Game/Common/Scenes.h"
#include "Tests/Game/Tasks/TaskTest.h"

namespace {

using Errands = TaskTest;

constexpr const char* Row = "{task: 18, talksAtEnd: no, person: Ida}";

}  // namespace

TEST_F(Errands, GoOnWhereTheyWereSaved) {
    using Step = std::function<void()>;
    auto goAndPress = [this](const char* node) {
        return [this, node] {
            GoTo(node);
            Press();
        };
    };
    const struct {
        std::string m_sNodes;
        Step m_fnBegin, m_fnEnd;
    } cases[] = {
        {"- {keyword: refpoint, name: Task, entityClass: {Makeup Task: {task: $}}}",
         [&] { GetTask().OnMakeupDone(1, 2); }, [&] { GetTask().Poll(); }},
        {"- {keyword: refpoint, name: Task, entityClass: {TShirt Task: {task: $}}}", [&] { GetTask().OnTShirtMade(1); },
         [&] { GetTask().Poll(); }},
        {"- {keyword: refpoint, name: Task, entityClass: {Pairs Task: {task: $}}}",
         [&] { GetTask().OnMiniGameResult(CMiniGame::Pairs, 1); }, goAndPress("Ida")},
        {"- {keyword: refpoint, name: Task, entityClass: {Fake Sale Task: {task: $}}}",
         [&] { EXPECT_FALSE(GetTask().OnImageBurned()); }, goAndPress("Ida")},
        {"- {keyword: datatable, name: Task, entityClass: {Delivery Task: {task: $}}, rows: [{Delivery Recipient DT "
         "Header: {person: Ida}}]}",
         [] {},
         [&] {
             GoTo("Ida");
             Run(4 * 60 + 10);
         }},
        {"- {keyword: datatable, name: Task, entityClass: {Flyer Delivery Task: {task: $}}, rows: [{Flyer Delivery "
         "Recipient DT Header: {person: Ida}}, {Flyer Delivery Recipient DT Header: {person: Nils}}]}",
         goAndPress("Ida"),
         [&] {
             goAndPress("Ida")();
             goAndPress("Nils")();
             Run(80);
         }},
        {"- {keyword: datatable, name: Task, entityClass: {Greeting Card Delivery Task: {task: $}}, rows: [{Greeting "
         "Card Delivery Recipient DT Header: {person: Nils}}]}",
         [&] { EXPECT_TRUE(GetTask().OnImageBurned()); },
         [&] {
             goAndPress("Nils")();
             Run(80);
         }},
        {"- {keyword: group, name: Task, entityClass: {Paper Chase: {task: $}}, placement: {position: [3000, 0, 0]}, "
         "children: [{keyword: prop, name: Paper, entityClass: {Paper Chase Paper: {near: 0, far: 0}}, placement: "
         "{position: [3000, 0, 0]}}]}",
         [&] { GoTo("Nils"); },
         [&] {
             GoTo("Ida");
             Run(130);
         }},
        {"- {keyword: simulation_object, name: Wall, entityClass: Poster, placement: {position: [3000, 0, 0]}}\n"
         "      - {keyword: group, name: Walls, members: [Wall]}\n"
         "      - {keyword: refpoint, name: Task, entityClass: {Poster Task: {posters: Walls, location: 66, task: $}}}",
         [&] { GetTask().OnImageBurned(); }, goAndPress("Ida")},
    };
    for (const auto& c : cases) {
        std::string nodes = "      " + c.m_sNodes;
        nodes.replace(nodes.find('$'), 1, Row);
        SCOPED_TRACE(c.m_sNodes);
        BuildCity(nodes);
        EXPECT_TRUE(CTaskManager::Find()->Start(Task));
        Run(5);
        c.m_fnBegin();
        SaveAndLoad(nodes);
        EXPECT_TRUE(CTaskManager::Find()->IsActive(Task));
        int money = m_xProgress.GetMoney();
        c.m_fnEnd();
        Run(3);
        EXPECT_FALSE(CTaskManager::Find()->IsActive(Task));
        EXPECT_EQ(m_xProgress.GetMoney(), money + 90);

        // Whoever begins it again finds nothing of the first time.
        EXPECT_TRUE(CTaskManager::Find()->Start(Task));
        Run(5);
        CTaskManager::Find()->Cancel(Task);
        EXPECT_FALSE(CLock::IsLocked(CLocked::People));
        EXPECT_FALSE(CLock::IsLocked(CLocked::PauseMenu));
        m_pxEngine->m_xModes.QueueRemove(*m_pxCity);
        m_pxCity = nullptr;
        Run(3);
    }
}
