/*
 * Takes pictures of a soldier in two independent halves: the garage with its presets and grip
 * editor, and the pick before a battle. Show first creates a preset with another secondary weapon,
 * so that both halves run with it in place. ShowGarage returns to the garage before it ends, which
 * is where ShowPick then starts from. Both wait for a panel to be shown before they press anything
 * in it.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Bench.Screens;

/// <summary>Keeps pictures of a soldier in the garage, of his presets, of the editor of his grip, and of how he is picked for a battle.</summary>
internal sealed class SoldierPictures : PictureTour
{
    public override string Name => "soldier-screens";
    public override string Summary => $"pictures of a soldier's screens ({CommonOptions}, --only garage|pick)";

    private static VehicleInfo Brandt => Info("brandt");

    protected override Edition Edition => new() { ClientType = EClientType.Definition };

    private static T View<T>() where T : UdocUIViewResource => PlayerHands.OpenView<T>();
    private static VehicleInfo Info(string guid) => VehicleInfoManager.Instance.GetVehicleInfoByGuid(guid, checkKey: true)!;
    private static Task InTheGarage() => Until(() => IsShown(UDocUIEnum.GARAGE_PANEL) && GarageManager.Instance.GetVehicle() is { IsLoaded: true });

    protected override async Task Show(Options options)
    {
        ArmyWeaponPreset preset = ArmyWeaponLoadoutManager.CreatePreset("Tank hunter", ArmyWeaponLoadoutManager.GetPresets()[0]);
        ArmyWeaponLoadoutManager.SetPresetWeapon(preset.guid, ArmyWeaponLoadoutManager.SecondarySlot, (WeaponInfo)Info("panzerschreck"));
        // The value "garage" runs the first half and "pick" the second; a missing or different
        // value passes both tests and runs both.
        if (options.Text("--only") != "pick")
            await ShowGarage();
        if (options.Text("--only") != "garage")
            await ShowPick();
    }

    private async Task ShowGarage()
    {
        GarageManager.Instance.LoadVehicle(Brandt);
        // Waits for the panel and the vehicle together, since the vehicle is used by the presets
        // and cast for the editor below.
        await InTheGarage();
        await Keep("garage", seconds: 2);
        ArmyWeaponXmlCtrl.Open((SoliderInfo)Brandt);
        await Keep("presets", seconds: 4);
        Press(View<ArmyWeaponPanel_ViewBinding>().CloseButton);

        GameModeManager.Instance.StartGameMode(new ArmyWeaponSlotGameMode((ArmyInitSystem)GarageManager.Instance.GetVehicle()!));
        await Until(() => IsShown(UDocUIEnum.ARMY_WEAPON_SLOT_PANEL));
        await Keep("editor");
        ArmyWeaponSlotPanel_ViewBinding editor = View<ArmyWeaponSlotPanel_ViewBinding>();
        Press(editor.SlotLeftHandButton);
        // Shifts the left hand by a small step from its current value, so there is a change to
        // save and to see in the next picture.
        editor.SlotPosYField.Value -= 0.06f;
        Press(editor.SlotFocusButton);
        Press(editor.SlotSaveButton);
        await Keep("editor-saved");
        editor.SlotMobileModeToggle.IsChecked = true;
        await Keep("editor-touch");
        Press(editor.SlotExitButton);
        // Leaving the editor takes time too; without this wait, the next mode could start while
        // the garage is still coming back.
        await InTheGarage();
    }

    private async Task ShowPick()
    {
        // The selection is set before the mode starts, so that the picker opens with this soldier.
        PlayerGameData.SelectedVehicleInfo = Brandt;
        GameModeManager.Instance.StartGameMode(new PlayFieldGameMode());
        await Until(() => IsShown(UDocUIEnum.BATTLE_CONFIG));
        Press(View<BattleConfig_ViewBinding>().ConfirmButton);
        await Until(() => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL));
        await Keep("pick", seconds: 2);
    }

    private async Task Keep(string name, float seconds = 1)
    {
        await Frame.Delay(seconds);
        // The argument's name matters: it selects the inherited overload. A plain 1 would convert
        // to float and make this method call itself without end, as C# prefers a fitting method of
        // the derived class.
        await Keep(name, frames: 1);
    }
}
