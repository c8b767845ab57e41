/*
 * Opens the workshop from the garage and builds a vehicle step by step, saving a picture after
 * most steps, and ends with a save and a test drive. With --examples it shows finished designs
 * instead and stops there. Equip adds a part and waits until it is in place, and RuleOf then finds
 * the ID of that part, with which the next slot or object is picked. The order therefore follows
 * the vehicle's structure: hull, turret, gun, and after these the modules and shells that belong
 * to them.
 */
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.VehicleWorkshop;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Keeps pictures of the vehicle workshop and of designs in it.</summary>
internal sealed class WorkshopPictures : PictureTour
{
    public override string Name => "workshop-pictures";
    public override string Summary => $"pictures of the vehicle workshop ({CommonOptions}, --touch, --chassis, --examples)";

    private static VehicleWorkshopMainWindow_ViewBinding View => PlayerHands.OpenView<VehicleWorkshopMainWindow_ViewBinding>();
    private static VehicleDIYGameMode Mode => (VehicleDIYGameMode)GameModeManager.Instance.GetGameMode()!;

    protected override Edition Edition => new() { ClientType = EClientType.Definition };

    /// <summary>Chooses a part in the catalogue, as the player would.</summary>
    private static Task Equip(string name, DIYDataEnum kind) => Equip(DIYDataManager.Instance.datas.Find(data => data.GetDataType() == kind && data.GetDisplayName() == name)!);

    private static async Task Equip(DIYBaseData part)
    {
        // The number of bindings tells when the part has arrived: with one binding before, the
        // wait ends at two, once the mode is no longer busy. This suits parts that are added.
        // Swapping one part for another would leave the count as it was, and the condition would
        // not be met.
        int before = Mode.bindings.Length;
        PlayerHands.Part<VehicleWorkshopEquipUIComponent>().Equip(part);
        await Until(() => Mode.bindings.Length > before && !Mode.IsBusy);
    }

    /// <summary>
    /// Takes the first rule whose item is of this kind, and throws if there is none, so a part of
    /// the kind must have been equipped before.
    /// </summary>
    private static string RuleOf(DIYDataEnum kind) => Mode.GetRules().First(rule => DIYDataManager.Instance.GetData(rule.itemGuid)!.GetDataType() == kind).ruleGuid;

    protected override async Task Show(Options options)
    {
        await Keep("garage");
        Press(PlayerHands.OpenView<GaragePanel_ViewBinding>().TankWorkshopButton);
        await Until(() => BattleSteps.IsShown(UDocUIEnum.VEHICLE_WORKSHOP_UI));
        if (options.Has("--touch"))
            View.MobileModeToggle.Value = true;
        // More frames than elsewhere, to give the catalogue time to fill.
        await Keep("catalogue", frames: 60);
        if (options.Has("--examples"))
        {
            await Examples();
            return;
        }

        bool isChassis = options.Has("--chassis");
        // Either choice has to yield a rule of the kind Hull, because the steps below look it up
        // by that kind.
        await (isChassis ? Equip(DIYDataManager.Instance.datas.OfType<DIYProceduralTrackData>().First()) : Equip("Panther G", DIYDataEnum.Hull));
        await Keep("hull", frames: 30);
        // Picking the slot first tells the workshop where the next part goes: the turret into slot
        // 0 of the hull, and later the gun into slot 0 of the turret.
        PlayerHands.Part<VehicleWorkshopEquipUIComponent>().PickSlot(RuleOf(DIYDataEnum.Hull), 0);
        await Keep("turrets");
        await Equip("Tiger E", DIYDataEnum.Turret);
        PlayerHands.Part<VehicleWorkshopEquipUIComponent>().PickSlot(RuleOf(DIYDataEnum.Turret), 0);
        await Equip("Tiger E", DIYDataEnum.Gun);
        await Keep("gun", frames: 30);

        foreach ((string name, EGizmoType type) in ((string, EGizmoType)[])[("move", EGizmoType.Position), ("turn", EGizmoType.Rotation), ("scale", EGizmoType.Scale)])
        {
            Mode.CurGizmoType.Set(type);
            await Keep(name);
        }

        // Turns the gizmo off again, so it doesn't cover the slots in the next picture.
        Mode.CurGizmoType.Set(EGizmoType.None);
        Mode.PickInHierarchy(RuleOf(DIYDataEnum.Hull));
        await Keep("slots");
        // Runs while the hull is still picked. It ends with the turret picked, which does no harm,
        // as the next step names its object itself.
        if (isChassis)
            await Model();
        Mode.PickSubObject("Hull", RuleOf(DIYDataEnum.Hull), EVehicleSubObject.Module, 0);
        await Keep("module");
        VehicleDIYSubObjects.AddAmmo(Mode, "Gun", RuleOf(DIYDataEnum.Gun), 0);
        await Keep("shell");
        View.XRayToggle.Value = true;
        await Keep("x-ray");
        // The view keeps this setting, so it is reset before the file menu is shown.
        View.XRayToggle.Value = false;
        Press(View.FileButton);
        await Keep("file");
        // Saved under a fixed name, so overwriting is needed for a second run on the same data.
        await Mode.SaveVehicleAsync("Panther with a Tiger's turret", overwrite: true, thumbnail: false);
        Mode.EnterTestDrive();
        // The test drive creates a player of its own, and the picture needs that player's vehicle
        // to be loaded.
        await Until(static () => GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? player) && player.Vehicle is { IsLoaded: true });
        await Keep("drive", frames: 120);
    }

    /// <summary>Keeps pictures of each of the game's own designs, from both sides.</summary>
    private async Task Examples()
    {
        FreeCamera eye = Mode.FreeCamSystem!.CameraController!;
        // Ordinal sorting gives the same order on any system, since the file system promises none.
        foreach (string path in Directory.EnumerateFiles(Path.Combine(GamePaths.GameData, "examples"), "*.yaml").Order(StringComparer.Ordinal))
        {
            DIYUserDefined design = DesignFile.Read(File.ReadAllBytes(path))!;
            await Mode.AsyncLoadNewUserDefined(design);
            // The two angles are half a turn apart: 140 + 180 = 320.
            foreach ((string side, float yaw) in ((string, float)[])[("left", 140), ("right", 320)])
            {
                eye.SetOrbit(yaw, 15);
                eye.SetDistance(9);
                await Keep($"{design.definedName}-{side}", frames: 40);
            }
        }
    }

    /// <summary>Adds a modelled block to the vehicle, and selects first all its faces, then all its corners.</summary>
    private async Task Model()
    {
        // Slot 0 of the hull already holds the turret, so the block goes into slot 1.
        PlayerHands.Part<VehicleWorkshopEquipUIComponent>().PickSlot(RuleOf(DIYDataEnum.Hull), 1);
        await Equip(DIYDataManager.Instance.datas.OfType<DIYPlyformData>().First());
        await Keep("cube", frames: 30);
        Mode.ToggleMeshEdit();
        // Inverting an empty selection selects everything, here and again after the switch to
        // corners.
        Mode.Plyform.ReverseSelect();
        Mode.CurGizmoType.Set(EGizmoType.Position);
        await Keep("mesh");
        Mode.Plyform.CurEditType.Set(EPlyformEditType.Vert);
        Mode.Plyform.ReverseSelect();
        await Keep("mesh-corners");
        // Leaves the mesh for the whole object again before another part is picked.
        Mode.EditObject();
        Mode.PickInHierarchy(RuleOf(DIYDataEnum.Turret));
        await Keep("turret");
    }
}
