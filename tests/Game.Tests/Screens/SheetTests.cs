/*
 * Checks that the back key closes the topmost panel over the garage and leaves alone what lies
 * below. The test lists the sheets with a way to open each and a way to ask whether it is open,
 * and sends all of them through the same steps. Afterwards it leaves the garage and enters it
 * again, to see what happens to an open sheet and to the key meanwhile.
 */
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Xunit;

namespace Vantrel.Tests.UI.Framework;

/// <summary>Panels that open over the garage.</summary>
public sealed class SheetTests : IDisposable
{
    private readonly HeadlessGame _game = GarageVisit.Begin();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void The_back_key_closes_each_and_nothing_below_it()
    {
        UDocUIManager screens = UDocUIManager.Instance;
        NetworkPanel_ViewBinding lobby = _game.View<NetworkPanel_ViewBinding>();
        // This sheet is an element within the garage's main screen and not a screen of its own, so
        // its visibility is asked directly.
        Control modes = ((GameMainPanel_UIViewResource)_game.Screen<GameMainUICtrl>().ViewResource).luaGameMode;
        screens.ShowGameComponentUI(UDocUIEnum.GAME_LOG_OVERLAY);

        // The player waits for a match while he opens the panels.
        lobby.MatchBar.IsVisible = true;
        (string Name, Action Open, Func<bool> IsOpen)[] sheets =
        [
            ("news about mods", () => screens.ShowGameComponentUI(UDocUIEnum.MOD_INSTALLED_PANEL), () => screens.IsUIShown(UDocUIEnum.MOD_INSTALLED_PANEL)),
            ("modes from mods", static () => VtrEventManager.FastDispatchEvent<GameModeSelectLuaModeEvent>(), () => modes.IsVisible),
            ("rooms", () => lobby.RoomOverlay.IsVisible = true, () => lobby.RoomOverlay.IsVisible),
            ("developers' panel", static () => PlayerHands.Part<GameLogOverlayComponent>().OpenPanel(), () => _game.View<GameLogOverlay_ViewBinding>().PanelRoot.IsVisible)
        ];
        foreach ((string name, Action open, Func<bool> isOpen) in sheets)
        {
            open();
            _game.RunUntil(isOpen, atMostSeconds: 5);
            _game.Run(0.1f);
            _game.Press(Key.Escape);
            // The name is part of both tuples so that a failure tells which sheet it was. Besides
            // the closed sheet, the match bar must remain and no question may have been asked.
            Assert.Equal((name, false, true, false), (name, isOpen(), lobby.MatchBar.IsVisible, GameDialog.IsAsking));
        }

        // A match begins, and takes the player out of the garage.
        VtrEventManager.FastDispatchEvent<GameModeSelectLuaModeEvent>();
        GarageManager.Instance.LeaveGarage();
        // No key was pressed here: leaving the garage has to close the sheet by itself.
        Assert.False(modes.IsVisible);

        // While the garage loads, the back key closes nothing.
        GarageManager.Instance.AsyncEnterGarage().Forget("Back into the garage");
        // The entry has been started but not awaited, so the key arrives while it is still under
        // way.
        _game.Press(Key.Escape);
        Assert.False(GameDialog.IsAsking);
    }
}
