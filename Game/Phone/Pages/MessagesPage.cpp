/*
 * Shows the inbox in the phone's store as an announcement, a list or one open letter. The
 * constructor picks the first state from what the phone remembers and how many messages are new;
 * Update and Draw then both follow m_eState. Rows count from the newest message and the inbox from
 * the oldest, so ToIndex stands between them at each lookup. Reading builds m_xLetter once, and
 * drawing it measures how much text is left below, which the next Update needs to allow scrolling.
 */
#include "Game/Phone/Pages/MessagesPage.h"

#include "Game/Common/Speech.h"
#include "Game/Common/TextManager.h"
#include "Game/Common/Texts.h"
#include "Game/Phone/PhoneMode.h"
#include "Quessa/Kernel/WideText.h"

CPDAMessagesPage::CPDAMessagesPage(CGameMode_PDA& phone) : CPDAPage(phone) {
    // The list needs its count first, because Choose and Read below work on its rows.
    m_xList.SetCount(GetCount());
    size_t opened = GetCount();
    // The exchange empties the remembered message, so it is opened once and not again when the
    // page is next made.
    if (phone.m_xMemory.m_iMessage)
        opened = phone.m_xStore.m_xInbox.Find(*std::exchange(phone.m_xMemory.m_iMessage, {}));
    if (opened < GetCount()) {
        // ToIndex is its own inverse, so it also turns an inbox index into a row: with 5 messages,
        // index 4 gives row 0 and row 0 gives index 4.
        m_xList.Choose(ToIndex(opened));
        Read();
    } else if (phone.m_xStore.m_iNew > 0 && GetCount() > 0) {
        m_eState = State::News;
    } else {
        // Without an announcement the lessons hear at once that the messages are open. UpdateNews
        // tells them later, when she accepts.
        phone.m_xLessons.OnMessagesOpened();
    }
}

size_t CPDAMessagesPage::GetCount() const {
    return m_xPhone.m_xStore.m_xInbox.m_iCount;
}
// Needs at least one message: with a count of 0 the subtraction in ToIndex would wrap round to a
// huge index.
const CPDAMessage& CPDAMessagesPage::GetChosen() const {
    return m_xPhone.m_xStore.m_xInbox.m_axItems[ToIndex(m_xList.GetChosen())];
}

// ---- Each frame

CPDAPageId CPDAMessagesPage::Update() {
    switch (m_eState) {
        case State::News:
            return UpdateNews();
        case State::Reading:
            return UpdateReading();
        default:
            return UpdateList();
    }
}

CPDAPageId CPDAMessagesPage::UpdateNews() {
    // While a lesson runs the announcement can't be closed, so the Back prompt is left empty and
    // the button is not asked for.
    const bool mayClose = !m_xPhone.m_xLessons.IsRunning();
    m_xPhone.ShowPrompts({.m_xBack = mayClose ? Name("PDA_CLOSE") : Name(), .m_xAction = "PDA_READMESSAGE"});
    if (IsPressed(CMenuPad::Accept)) {
        // Several new messages lead to the list so that she can choose; a single one opens
        // directly.
        if (m_xPhone.m_xStore.m_iNew > 1) {
            m_eState = State::List;
        } else {
            Read();
        }
        m_xPhone.m_xLessons.OnMessagesOpened();
        // Cleared only after the test above has used the count. Closing with Back leaves it as it
        // is, so the messages can be announced again.
        m_xPhone.m_xStore.ClearNewCount();
    } else if (mayClose && IsPressed(CMenuPad::Back)) {
        m_xPhone.Lower(false);
    }
    return CPDAPageId::Messages;
}

CPDAPageId CPDAMessagesPage::UpdateList() {
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = m_xList.IsEmpty() ? Name() : Name("PDA_READMESSAGE")});
    if (IsPressed(CMenuPad::Back)) return CPDAPageId::Home;
    Move(m_xList);
    // Comes after Move, so the press opens the row that the cursor has reached in this frame. The
    // test for an empty list stands first, as Read needs a message and IsPressed would already
    // play a sound.
    if (!m_xList.IsEmpty() && IsPressed(CMenuPad::Accept)) Read();
    return CPDAPageId::Messages;
}

// ---- Reading

void CPDAMessagesPage::Read() {
    // Opens the chosen message: marks it in the store, composes its text and starts its voice
    // line. m_fBelow stays 0 until DrawLetter has measured the text, so scrolling down has to wait
    // for the first draw.
    m_eState = State::Reading;
    m_xPhone.m_xStore.MarkRead(ToIndex(m_xList.GetChosen()));
    m_xLetter = CWriteLetter(GetChosen(), m_xPhone.GetTexts());
    m_fScroll = m_fBelow = 0;
    CPlayVoiceLine(GetChosen().m_iVoiceLine, {.m_iPriority = CSpeechOptions::Task});
}

// Only a message of the Text kind whose key has a line set can be answered. Without a text manager
// none can, and the letter then offers deletion instead.
bool CPDAMessagesPage::CanAnswer() const {
    CTextManager* texts = m_xPhone.GetTexts();
    return GetChosen().m_iKind == CPDAMessage::Text && texts && texts->FindLineSet(GetChosen().m_xTextKey);
}

void CPDAMessagesPage::Scroll() {
    constexpr float Line = 39;
    const int step = m_xPhone.GetPad().GetStepY();
    // A positive step goes down and needs text below; a negative one goes up and needs text above.
    // Steps are whole lines of 39 from 0, so from 78 one step up gives 39 and the next 0. Going
    // down may pass the end by part of a line.
    if (step == 0 || (step > 0 ? m_fBelow : m_fScroll) <= 0) return;
    m_fScroll += float(step) * Line;
    m_xPhone.PlayUISound(CPhoneMoves);
}

CPDAPageId CPDAMessagesPage::UpdateReading() {
    // Fetched once, so that the prompts and the buttons agree within the frame.
    const bool canAnswer = CanAnswer();
    m_xPhone.ShowPrompts({.m_xBack = canAnswer ? Name("PDA_BACK") : Name(),
                          .m_xAction = canAnswer ? Name("PDA_REPLY") : Name("PDA_DELETEMESSAGE")});
    Scroll();
    // Leaving the letter removes the message: with Back if it can be answered, else with Accept.
    // Only the way to a reply keeps it in the inbox.
    if (IsPressed(canAnswer ? CMenuPad::Back : CMenuPad::Accept)) {
        Remove();
    } else if (canAnswer && IsPressed(CMenuPad::Accept)) {
        // The compose page is told through the phone's memory whom the answer goes to and which
        // inbox slot it belongs to.
        m_xPhone.m_xMemory.m_xCompose = {GetChosen().m_iContact, GetChosen().m_iSlot};
        return CPDAPageId::Compose;
    }
    return CPDAPageId::Messages;
}

void CPDAMessagesPage::Remove() {
    // The store goes first, while the list's chosen row still points at this message. The list
    // must then drop its row too, or its count would no longer match the inbox that ToIndex counts
    // by.
    m_xPhone.m_xStore.RemoveInboxMessage(GetChosen().m_iSlot);
    m_xList.RemoveChosen();
    m_eState = State::List;
}

// ---- What is seen

void CPDAMessagesPage::Draw(CPhoneScreen& screen) {
    switch (m_eState) {
        case State::News:
            return DrawNews(screen);
        case State::Reading:
            return DrawLetter(screen);
        default:
            return DrawList(screen);
    }
}

void CPDAMessagesPage::DrawNews(CPhoneScreen& screen) const {
    constexpr float Top = 20;
    screen.DrawPicture("mail_read_icon_PDA", 0, 70, 120, 120);
    const int count = m_xPhone.m_xStore.m_iNew;
    const CPageText blinking{.m_xColour = {0, 0, 0, CPhoneScreen::GetPulse()}};
    if (count > 1) {
        std::u16string text = qkSprintfWide(u"%i %S", count, CFindText("TEXT_STATE_MULTIPLE_MESSAGE_RECEIVED"));
        screen.DrawText(text, 0, Top, blinking);
    } else {
        const float height = screen.DrawTextKey("TEXT_STATE_SINGLE_MESSAGE_RECEIVED", 0, Top, blinking);
        // DrawTextKey returns the height it used, and y grows upwards, so the sender's name starts
        // 5 below the text: with a height of 40 it stands at 20 - 5 - 40 = -25.
        screen.DrawText(CGetSenderName(GetChosen()), 0, Top - 5 - height);
    }
}

// Not const like the other two drawing methods, since it stores m_fBelow for Scroll.
void CPDAMessagesPage::DrawLetter(CPhoneScreen& screen) {
    constexpr float Left = -175;
    const bool isReply = !m_xLetter.m_sQuestion.empty();
    screen.DrawTitle("PDA_RECEIVED");
    constexpr float Lower = -170, End = -158.6f;
    const float upper = isReply ? 160 : 176;
    screen.DrawPicture("textfade", 0, (upper + Lower) / 2, 400, upper - Lower);
    // Scrolling raises the start of the text. A reply starts higher because the question and two
    // headings come before the answer.
    float y = (isReply ? 140 : 40) + m_fScroll;
    auto draw = [&](std::u16string_view text, const qColour& colour) {
        // Each block moves y down by its own height, so the next one follows directly and y ends
        // at the bottom of the whole text.
        y -= screen.DrawText(text, Left, y, {.m_eAlign = qdAlignX::Left, .m_fWidth = 345, .m_xColour = colour});
    };
    isReply ? CPhoneScreen::SetWindow(50, 170) : CPhoneScreen::SetWindow(35, 180);
    if (isReply) {
        draw(CFindText("PDA_ORIGINAL"), {0, 0, 0, 127});
        draw(m_xLetter.m_sQuestion, {27, 25, 245, 127});
        draw(CFindText("PDA_REPLYMESSAGE"), {0, 0, 0, 127});
    }
    draw(m_xLetter.m_sText, {127, 0, 74, 127});
    CPhoneScreen::EndWindow();
    // How far the text reaches below the lower edge: if y ends at -300, -158.6 + 300 leaves 141.4
    // to scroll. Zero or less means that the end is in view.
    m_fBelow = End - y;
    screen.DrawArrows(m_fScroll > 0, m_fBelow > 0);
}

void CPDAMessagesPage::DrawList(CPhoneScreen& screen) const {
    screen.DrawTitle("PDA_MESSAGES");
    if (m_xList.IsEmpty()) {
        screen.DrawTextKey("TEXT_EMPTY_MESSAGEBOX", 0, 40);
        return;
    }
    screen.DrawArrows(m_xList.HasMoreAbove(), m_xList.HasMoreBelow());
    m_xList.Draw([&](size_t row, float y) {
        const CPDAMessage& message = m_xPhone.m_xStore.m_xInbox.m_axItems[ToIndex(row)];
        uint8_t alpha = CPhoneScreen::GetAlpha(row == m_xList.GetChosen());
        if (message.m_bRead) {
            // The read icon's picture holds two halves: the right one is for messages with a style
            // other than 0, the left one for the rest.
            bool isAnswer = message.m_iStyle != 0;
            screen.DrawPicture("message_status_PDA", -160, y - 25, 44, 44, alpha,
                               {isAnswer ? 0.5f : 0, 0, isAnswer ? 1 : 0.5f, 1});
        } else {
            screen.DrawPicture("Mail_UnRead_Icon_PDA", -160, y - 25, 44, 44, alpha);
        }
        // A reply is listed by the text it answers, as DrawLetter also puts the question first.
        const std::u16string text =
            CFindText(message.m_iStyle == CPDAMessage::Reply ? message.m_xOriginalKey : message.m_xTextKey);
        screen.DrawText(CGetSenderName(message).substr(0, 16), -120, y, {.m_eAlign = qdAlignX::Left});
        // Cut to 22 characters to fit the row. The dots are added to short texts as well.
        screen.DrawText(text.substr(0, 22) + u"...", -120, y - 26, {.m_eAlign = qdAlignX::Left});
    });
}
