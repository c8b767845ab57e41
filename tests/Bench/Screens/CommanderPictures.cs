/*
 * Plays one commander battle from deployment to driving a tank, and saves a picture at each stage.
 * Show confirms the battle settings, waits for loading to end and passes the same mode to
 * ShowDeployment and then ShowBattle. That order is needed, because ShowBattle selects, orders and
 * moves the units which ShowDeployment has lined up. Pictures of a given place use the Keep
 * overload that moves the free camera first; the others show the view as it stands.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.GameMode.Commander;
using Vantrel.Tests.UI.Framework;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Bench.Screens;

/// <summary>Plays a commander's battle, and keeps pictures of his screen and of the fog from three heights.</summary>
internal sealed class CommanderPictures : PictureTour
{
    public override string Name => "commander-pictures";
    public override string Summary => $"the commander's screen and the fog of war ({CommonOptions}, --map coast)";

    protected override async Task Show(Options options)
    {
        var mode = new CommanderGameMode { SelectedMap = MapDataManager.Instance.GetMapDataByGuid(options.Text("--map") ?? "coast") };
        GameModeManager.Instance.StartGameMode(mode);
        await Until(() => BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG));
        Press(PlayerHands.OpenView<BattleConfig_ViewBinding>().ConfirmButton);
        // The later steps move this camera, so a distance above zero is awaited as well as the end
        // of loading.
        await Until(() => mode.GetCameraDistance() > 0 && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL));
        // With edge panning on, a pointer resting at the window's edge could shift the view
        // between placing the camera and taking the picture.
        mode.SetCameraEdgePanEnabled(false);
        await Keep("start");
        await ShowDeployment(mode);
        await ShowBattle(mode);
    }

    private async Task ShowDeployment(CommanderGameMode mode)
    {
        foreach (Team team in (Team[])[Team.blue, Team.red])
            mode.LineUp(team, CommanderSteps.HomeOf(team), 8, "t34_85", "is3", "tiger_e", "su100");
        // Selecting a unit comes after this wait, since the units are not taken to be alive as
        // soon as LineUp returns.
        await Until(() => mode.Units.TrueForAll(static unit => unit.IsAlive));
        mode.SelectUnit(mode.Units[1], additive: false);
        await Keep("deployment", mode, CommanderSteps.HomeOf(Team.blue), 110);
        Press(CommanderSteps.Screen.PresetMenuButton);
        Press(CommanderSteps.Screen.SavePresetButton);
        await Keep("presets");
        // Takes the last preset as the one just saved and removes it, so that runs do not pile up
        // presets.
        mode.DeletePreset(CommonDataManager.Instance.GetCommanderPresets()[^1]);
    }

    private async Task ShowBattle(CommanderGameMode mode)
    {
        // The height is dropped before normalizing, so onward * 70 is 70 units over the ground
        // even if one home lies higher. The two homes must differ in X or Z, as a zero vector
        // cannot be normalized.
        Vector3 home = CommanderSteps.HomeOf(Team.blue), onward = Vector3.Normalize((CommanderSteps.HomeOf(Team.red) - home) with { Y = 0 });
        mode.TryEnterBattle();
        mode.Units[0].LivingVehicle!.basePawn!.UpdateDamageStatics(damage: 0, destroy: 3, blockedDamage: 0);
        mode.SelectAllUnits(Team.blue);
        mode.IssueMoveOrder(CommanderSteps.Ground(home + onward * 70));
        await Keep("orders", mode, CommanderSteps.Ground(home + onward * 30), 160);

        // Move a scout far ahead and back, so that the next picture shows ground that is explored but no longer visible.
        RigidBody scout = mode.Units[7].LivingVehicle!.GetRigidbody()!;
        // Read before the loop moves the body, because this is the second stop, which brings the
        // scout back.
        Vector3 start = scout.Position;
        foreach (Vector3 place in (Vector3[])[CommanderSteps.Ground(home + onward * 350), start])
        {
            // Set down one unit above the place, to keep the body out of the ground; the pause
            // lets the fog take in each stop.
            scout.Position = place + Vector3.UnitY;
            await Frame.Delay(0.6f);
        }

        // Lies 50 units beyond the scout's far stop at 350, so the pictures centre near the limit
        // of what he explored.
        Vector3 edge = CommanderSteps.Ground(home + onward * 400);
        foreach (int height in (int[])[60, 600, 1800])
            await Keep($"fog-{height}", mode, edge, height);

        CommanderSteps.Screen.MobileModeToggle.Value = true;
        mode.IssueCommand(ERtsUnitCommand.Move);
        await Keep("touch", mode, home, 200);
        mode.ActSelectedUnit();
        await Frame.Delay(3);
        await Keep("driving");
    }

    /// <summary>
    /// Places the camera, then gives the view a second to settle before the plain Keep takes the
    /// picture.
    /// </summary>
    private async Task Keep(string name, CommanderGameMode mode, Vector3 place, float distance)
    {
        mode.GetFreeCamera()!.MoveTo(place);
        mode.SetCameraDistance(distance);
        await Frame.DelayReal(1);
        await Keep(name);
    }
}
