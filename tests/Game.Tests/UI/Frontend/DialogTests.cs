/*
 * Tests the game's shared dialog: questions, text input and short notices. Each test opens a
 * dialog through the static GameDialog, acts on it by mouse or keyboard, and compares the answers
 * that its callbacks have added to _answers. A question that is replaced by a newer one is not
 * lost but waits, which several tests rely on. Questions lie on an overlay, whereas notices have
 * their own element, so IsOpen tells the two apart.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Frontend;

public sealed class DialogTests : IDisposable
{
    /// <summary>
    /// Created for each test case, together with an empty list of answers.
    /// </summary>
    private readonly HeadlessGame _game = SampleScreens.Start();
    private readonly List<string> _answers = [];

    /// <summary>
    /// Looked up again at each use instead of being kept.
    /// </summary>
    private GameDialog_ViewBinding View => _game.View<GameDialog_ViewBinding>();
    private bool IsOpen => _game.IsSeen(View.Overlay);

    public void Dispose() => _game.Dispose();

    [Theory]
    [InlineData("confirm", "True")]
    [InlineData("cancel", "False")]
    [InlineData("escape", "False")]
    [InlineData("veil", "False")]
    [InlineData("box", "")]
    public void A_question_is_answered_by(string what, string answer)
    {
        // Starts from a state without an open question.
        GameDialog.Hide();

        // A long question must leave its buttons on the screen.
        string question = string.Join('\n', Enumerable.Repeat("Really?", what == "box" ? 1 : 200));
        // The callback adds to a list, so a question answered twice would give "True True" and
        // fail.
        GameDialog.ShowConfirm(question, yes => _answers.Add(yes.ToString()), hasCancel: true);
        Assert.Equal(question, View.MessageLabel.Text);
        switch (what)
        {
            case "confirm":
                _game.Click(View.ConfirmButton);
                break;
            case "cancel":
                _game.Click(View.CancelButton);
                break;
            case "escape":
                _game.Press(Key.Escape);
                break;
            case "veil":
                // This click goes to a bare position, and such a click is ignored shortly after a
                // question appears, so the case waits first.
                _game.Run(0.6f);
                _game.Click(new Vector2(100, 100));
                break;
            case "box":
                _game.Click(View.MessageLabel);
                break;
        }

        Assert.Equal(answer, string.Join(' ', _answers));
        // Only the click on the box gives no answer, and only then must the question remain open.
        Assert.Equal(answer.Length == 0, IsOpen);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_text_is_asked_for_and_one_may_refuse()
    {
        // Typed at once: at a low frame rate, the player types before he sees the field.
        Ask();
        _game.Type("Panzer");
        _game.Click(View.ConfirmButton);
        Ask();
        // Confirming an empty field gives an empty text, which is an answer and differs from the
        // null of a refusal.
        _game.Click(View.ConfirmButton);

        // The existing text can be kept, or typed over.
        Ask("Tiger");
        _game.Click(View.ConfirmButton);
        Ask("Tiger");
        // The existing text is replaced, not extended: the answer is "Leopard" and not
        // "TigerLeopard".
        _game.Type("Leopard");
        _game.Press(Key.Enter);
        Ask();
        Assert.False(_game.IsSeen(View.CancelButton));

        // There is no cancel button to see, but Escape still refuses.
        _game.Press(Key.Escape);
        Assert.False(IsOpen);
        Assert.Equal(["Panzer", "", "Tiger", "Leopard", "nothing"], _answers);

        // A refusal arrives as null and is written as "nothing", so that it can be told from an
        // empty text.
        void Ask(string before = "") => GameDialog.ShowInput("Name?", text => _answers.Add(text ?? "nothing"), before);
    }

    [Fact]
    public void A_new_question_takes_the_place_of_the_old_one_and_an_answer_may_lead_to_the_next()
    {
        GameDialog.ShowConfirm("First", _ => _answers.Add("first"), hasCancel: false);
        GameDialog.ShowConfirm("Second", _ =>
        {
            _answers.Add("second");
            // Opened from within the answer to "Second", so closing that question must not close
            // this one as well.
            GameDialog.ShowConfirm("Third", null, hasCancel: false);
        }, hasCancel: false);
        _game.Click(View.ConfirmButton);
        // "First" has not been answered yet, neither by being replaced nor by the answer to
        // "Second".
        Assert.Equal(["second"], _answers);
        Assert.True(IsOpen);
        Assert.Equal("Third", View.MessageLabel.Text);
        GameDialog.ShowConfirm("Fourth", yes => _answers.Add($"fourth {yes}"), hasCancel: true);
        GameDialog.Hide();
        Assert.False(IsOpen);
        // By the end the waiting "First" has been answered too, ahead of "Fourth", which Hide
        // answers with False.
        Assert.Equal(["second", "first", "fourth False"], _answers);
    }

    [Fact]
    public void A_click_that_was_on_its_way_answers_no_question()
    {
        GameDialog.ShowConfirm("Old", _ => _answers.Add("old"), hasCancel: true);
        _game.LetSettle();
        GameDialog.ShowConfirm("New", _ => _answers.Add("new"), hasCancel: true);
        _game.LetSettle();
        // A click at a position, made just after "New" has replaced "Old", may have been meant for
        // "Old" and must not count. The click on the button itself then does.
        _game.Click(_game.MiddleOf(View.ConfirmButton));
        Assert.Empty(_answers);
        _game.Click(View.ConfirmButton);
        Assert.Equal(["new"], _answers);
    }

    [Fact]
    public void An_answer_counts_only_while_the_screen_that_has_asked_is_there()
    {
        using var alive = new CancellationTokenSource();
        GameDialog.Ask("Delete?", () => _answers.Add("closed"), alive.Token);
        alive.Cancel();
        // After the cancellation the button still closes the dialog, but the action is not run.
        _game.Click(View.ConfirmButton);
        Assert.False(IsOpen);
        GameDialog.Ask("Delete?", () => _answers.Add("open"));
        _game.Click(View.ConfirmButton);
        Assert.Equal(["open"], _answers);
    }

    [Fact]
    public void In_battle_the_cursor_is_there_to_answer_with()
    {
        MouseLockManager.UseNewLockFlag = true;
        // The test holds the cursor lock as a battle would; an open question has to suspend it.
        MouseLockManager.Instance.AddLock(this);
        GameDialog.ShowConfirm("Leave?", null, hasCancel: true);
        GameDialog.ShowConfirm("Really?", null, hasCancel: true);
        // Answers only "Really?". "Leave?" is still waiting, so the cursor stays free until the
        // second click.
        _game.Click(View.CancelButton);
        Assert.False(MouseLockManager.Instance.GetIsLock());
        _game.Click(View.CancelButton);
        Assert.True(MouseLockManager.Instance.GetIsLock());
        // The flag is static and would otherwise carry over to later tests.
        MouseLockManager.UseNewLockFlag = false;
    }

    [Fact]
    public void A_notice_shows_as_long_as_the_newest_one_asked_for_and_takes_no_clicks()
    {
        GameDialog.ShowToast("old", 2000);
        _game.Run(1);
        Assert.True(_game.IsSeen(View.Toast));
        Assert.False(UIEventUtil.IsPointerOverUI(_game.MiddleOf(View.Toast)));
        // Asked for at 1 s for 500 ms, so it ends at 1.5 s although "old" would have lasted until
        // 2 s. The checks at 1.4 s and 1.6 s lie on either side.
        GameDialog.ShowToast("new", 500);
        _game.Run(0.4f);
        Assert.Equal(("new", true, false), (View.ToastLabel.Text, _game.IsSeen(View.Toast), IsOpen));
        _game.Run(0.2f);
        Assert.False(_game.IsSeen(View.Toast));
    }

    [Fact]
    public void No_notice_shows_the_name_of_the_players_home_folder()
    {
        string file = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), "picture.jpg"), shown = ScreenshotSaver.RedactUserName(file);
        GameDialog.Tell(file);
        GameDialog.ShowToast(file);
        Assert.Equal((shown, shown, true), (View.MessageLabel.Text, View.ToastLabel.Text, _game.IsSeen(View.Toast)));
        // Receives the full path although the label shows the redacted one, and must still hide
        // that notice.
        GameDialog.HideToast(file);
        Assert.False(_game.IsSeen(View.Toast));
    }
}
