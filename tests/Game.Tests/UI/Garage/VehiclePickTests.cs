/*
 * Plays one way from the garage's start button to a living player, and checks that the vehicle
 * picked on the waiting screen is the one driven. On the way it opens the ammunition screen, the
 * cleaning notice and the question about leaving, and each time returns to the pick panel, which
 * must still hold the choice. The steps build on each other, so their order matters.
 */
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Garage;

/// <summary>The choice of a vehicle while the battle waits.</summary>
public sealed class VehiclePickTests : IDisposable
{
    private readonly HeadlessGame _game = GarageVisit.Begin();

    private VehiclePickPanel_ViewBinding View => _game.View<VehiclePickPanel_ViewBinding>();
    private static bool IsShown => UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_PICK_PANEL);

    public void Dispose() => _game.Dispose();

    [Fact]
    public void The_player_must_choose_and_drives_what_was_chosen()
    {
        _game.Click(_game.View<GaragePanel_ViewBinding>().StartBattleButton);
        _game.Click(_game.View<ModeSelectPanel_ViewBinding>().CardGrid.Children[1]);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        _game.Click(_game.View<BattleConfig_ViewBinding>().ConfirmButton);
        // The pick panel may be up while the loading screen still covers it, so both conditions
        // are needed before a click.
        _game.RunUntil(() => IsShown && !UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 60);

        // The vehicle from the garage is preselected, so the test takes another one.
        string? chosen = View.VPVehicleNameLabel.Text;
        // Only visible cards with another name qualify. Clicking the preselected one would change
        // nothing, and the test would prove nothing.
        Control card = View.VPCardList.GetVisualDescendants().OfType<Control>()
            .First(part => part.Classes.Contains("vehicle") && part.IsVisible && GarageVisit.NameOn(part) != chosen);
        // Kept until the end, where it is compared with the vehicle that the player drives.
        string name = GarageVisit.NameOn(card);
        _game.Click(card);
        Assert.Equal(name, View.VPVehicleNameLabel.Text);

        // A click on a shell opens the ammunition screen.
        _game.RunUntil(() => View.VPShellList.Children.Count > 0, atMostSeconds: 5);
        Control shell = View.VPShellList.Children[1];
        _game.Click(shell);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.AMMUNITION_PANEL), atMostSeconds: 5);
        Assert.Equal(shell.Part<TextBlock>("shell-name").Text, _game.View<AmmunitionPanel_ViewBinding>().DetailNameLabel.Text);
        _game.Press(Key.Escape);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.AMMUNITION_PANEL));

        // The notice about the cleaning disappears.
        _game.Click(View.VPCleanMemoryButton);
        // Checked right after the click, before game time passes, because the notice may vanish
        // within a second.
        Assert.True(View.VPCleaningOverlay.IsVisible);
        _game.RunUntil(() => !View.VPCleaningOverlay.IsVisible && View.VPCleanMemoryButton.IsEnabled, atMostSeconds: 1);

        // The back key cannot skip the choice, only leave the battle.
        _game.Press(Key.Escape);
        GameDialog_ViewBinding question = _game.View<GameDialog_ViewBinding>();
        Assert.Equal(LocalizationManager.Get("ExitModeConfirm"), question.MessageLabel.Text);
        _game.Click(question.CancelButton);
        _game.Run(0.3f);
        // Cancelling the question must lead back to the choice, not past it.
        Assert.True(IsShown);
        _game.Click(View.VPConfirmButton);
        Assert.False(IsShown);
        AbstractBattlePlayer? player = null;
        // No main player exists at first. The wait goes on until there is one and it is alive, and
        // leaves it in `player`.
        _game.RunUntil(() => GameModeManager.Instance.TryGetMainPlayer(out player) && player.IsAlive, atMostSeconds: 20);
        Assert.Equal(name, player!.Vehicle!.VehicleInfo!.GetDisplayName());
    }
}
