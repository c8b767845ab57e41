/*
 * Runs the steps of the editors' tour in the garage, and holds those for the armour view and the
 * shells. Show loads the vehicle, then goes through a table of named steps, of which --only may
 * pick some. Each step drives the real panels and closes what it opened, because Open waits for
 * the garage panel and a loaded vehicle before it presses a menu entry. Orbit turns the garage
 * camera for the steps that need another side.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.RPNCore;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Works on a vehicle in the garage, then fights, and keeps pictures of both.</summary>
internal sealed partial class EditorPictures : PictureTour
{
    public override string Name => "editors";
    public override string Summary => $"pictures of armour view, shells, paint, sights, decals and replays ({CommonOptions}, --only armour,shells,paint,skin,sights,decals,battle, --vehicle ID)";

    /// <summary>
    /// Looked up at each use, so that no camera of a scene since reloaded is kept.
    /// </summary>
    private static OrbitCamera Orbit => Scene.Find("GarageCameraGroup")!.Get<OrbitCamera>()!;

    private static async Task<T> Open<T>(string entry, UDocUIEnum screen) where T : UdocUIViewResource
    {
        // A step before this one may still be closing its panel or loading the vehicle, so both
        // are awaited before the menu is used.
        await Until(() => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL) && GarageManager.Instance.GetVehicle() is { IsLoaded: true });
        Press(GarageWork.MenuEntry(entry));
        await Until(() => BattleSteps.IsShown(screen));
        return PlayerHands.OpenView<T>();
    }

    protected override async Task Show(Options options)
    {
        GarageManager.Instance.LoadVehicle(TestField.Info(options.Text("--vehicle") ?? "panther_g"));
        await Until(() => GarageManager.Instance.GetVehicle() is { IsLoaded: true });
        await Frame.Delay(1.5f);

        (string Name, Func<Task> Show)[] steps =
        [
            ("armour", ShowArmour), ("shells", ShowShells), ("paint", ShowPaint), ("skin", ShowSkin), ("sights", ShowSights), ("decals", ShowDecals),
            ("battle", ShowBattle)
        ];
        // The table sets the order, and battle stands last because it leaves the garage that the
        // other steps need.
        foreach ((_, Func<Task> show) in steps.Where(step => IsWanted(options, step.Name)))
            await show();
    }

    private async Task ShowArmour()
    {
        BaseInitSystem tank = GarageWork.Vehicle;
        var view = await Open<ArmorPanel_ViewBinding>("inspect_armor", UDocUIEnum.ARMOR_PANEL);
        await GarageWork.Part<ArmorMainXmlComponent>().OnVehiclePicked(TestField.Info("t34_85"));
        // The map is null until it has been computed, and a picture taken earlier would lack it.
        await Until(() => Scene.Find("ArmorInspector")!.Get<ArmorInspector>()!.CurrentMap is not null);
        await Keep("armour-protection");
        // The picture follows only 0.3 seconds after the turn, to catch the view while it changes.
        // The same 50 is then taken off again, so that the thickness is shown from the first side.
        Orbit.x += 50;
        await Frame.Delay(0.3f);
        await Keep("armour-turning");
        Orbit.x -= 50;
        await Frame.Delay(1);

        Camera camera = GarageManager.Instance.GetBaseCamera()!;
        Press(view.StaticArmorButton);
        // Projects the tank's position to the screen and sends a ray back through that point, so
        // the tap hits the tank at any window size.
        ArmorInspectService.TapRay(camera.ScreenRay(camera.WorldToScreen(tank.GetPlayerPosition()).AsVector2()));
        await Keep("armour-thickness");
        view.ModuleDisplayToggle.Value = true;
        await Keep("armour-modules");

        // Slow the replay down, for machines that take long over a picture.
        (view.ModuleDisplayToggle.Value, view.ModuleReplayToggle.Value, GameTime.Scale) = (false, true, 0.3f);
        // Fires from the side at a point inside the tank, while the replay toggle set above is on,
        // so this tap starts a replay.
        ArmorInspectService.TapRay(GarageWork.RayAt(tank, new Vector3(-8, 1.6f, 2), new Vector3(0, 1.5f, 0.5f)));
        await Frame.Delay(0.9f);
        await Keep("replay-approach");
        await Frame.Delay(1.5f);
        await Keep("replay-impact");
        // Back to normal speed before the wait, so that the rest of the replay and the later steps
        // do not run slowed.
        GameTime.Scale = 1;
        await Until(() => !GameMainInternalDamageReplayUIComponent.IsReplaying.Get());
        Press(view.CloseButton);
    }

    private async Task ShowShells()
    {
        Press(PlayerHands.OpenView<GaragePanel_ViewBinding>().AmmunitionButton);
        await Until(() => BattleSteps.IsShown(UDocUIEnum.AMMUNITION_PANEL));
        var view = PlayerHands.OpenView<AmmunitionPanel_ViewBinding>();
        // The three tabs share one open panel, so the name of each picture comes from the pair and
        // not from the screen.
        foreach ((string name, Button tab) in ((string, Button)[])[("penetration", view.PenetrationTab), ("drop", view.BallisticsTab), ("fragments", view.TerminalTab)])
        {
            Press(tab);
            await Keep($"shell-{name}");
        }

        Press(view.CloseButton);
    }
}
