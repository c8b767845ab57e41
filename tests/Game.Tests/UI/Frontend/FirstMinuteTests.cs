/*
 * Plays a whole headless game from the login screen until the runtime has loaded, once smoothly
 * and once with a start that throws. Each test clicks the offline login button, lets the game run
 * until a condition holds, and then checks the screens and the recorded errors. The failure comes
 * in through the static event GameRoot.OnPostEntryGame, so its handler has to be taken off again
 * before another start can succeed.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Frontend;

/// <summary>The first minute of a new player, with the whole game.</summary>
public sealed class FirstMinuteTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.StartAsPlayer(1);

    private LoginPanel_ViewBinding Start => _game.View<LoginPanel_ViewBinding>();

    public void Dispose()
    {
        // Removing a handler that was not added does nothing, so this suits both tests. It matters
        // when an assertion stops the failing test before its own removal.
        GameRoot.OnPostEntryGame -= Fail;
        _game.Dispose();
    }

    [Fact]
    public void From_the_start_screen_into_the_game()
    {
        bool isPlaying = false;
        EventDispatcherDelegate<LoginPlayEvent> play = _ => isPlaying = true;
        VtrEventManager.AddListener(play);
        _game.Click(Start.OfflineLoginButton);
        Assert.True(UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOADING_PANEL));
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOADING_PANEL));

        _game.Click(Start.PlayButton);
        Assert.True(isPlaying);
        Assert.Empty(_game.Errors);
        VtrEventManager.RemoveListener(play);
    }

    [Fact]
    public void A_start_that_fails_says_why_and_can_be_repeated()
    {
        GameRoot.OnPostEntryGame += Fail;
        _game.Click(Start.OfflineLoginButton);
        _game.RunUntil(() => _game.Errors.Count > 0, atMostSeconds: 20);
        // The run above stops as soon as an error is counted; this gives the dialog a little time
        // to appear.
        _game.Run(0.1f);
        GameDialog_ViewBinding dialog = _game.View<GameDialog_ViewBinding>();
        Assert.Contains("the disk is full", dialog.MessageLabel.Text);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOADING_PANEL));

        GameRoot.OnPostEntryGame -= Fail;
        _game.Click(dialog.ConfirmButton);
        _game.Click(Start.OfflineLoginButton);
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        Assert.True(_game.IsSeen(Start.PlayButton));
    }

    private static Task Fail() => throw new IOException("the disk is full");
}
