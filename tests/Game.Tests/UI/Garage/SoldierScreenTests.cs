/*
 * Plays through the weapon presets of a soldier and the editor that moves the handles of his grip,
 * from clicks and typed text down to what is stored. Each test starts in the garage with brandt;
 * Open enters a screen from the garage menu, and the properties then find the current view, mode
 * or soldier anew, so they stay valid when the game or the soldier is replaced. Results are read
 * from the screen, from the stored presets and overrides, and from the bones of the loaded
 * soldier. Restart swaps the game but keeps the home, which is how saving is tested.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;
using Loadouts = Vantrel.Core.FPS.ArmyWeaponLoadoutManager;
using Overrides = Vantrel.Core.FPS.ArmyWeaponSlotOverrideManager;

namespace Vantrel.Tests.UI.Garage;

/// <summary>The presets of a soldier, and the editor of his grip.</summary>
public sealed class SoldierScreenTests : IDisposable
{
    /// <summary>
    /// Field initializers run from top to bottom, so the home exists before the game begins. Keep
    /// these two in this order.
    /// </summary>
    private readonly OwnHome _home = new();
    private HeadlessGame _game = GarageVisit.Begin();

    public SoldierScreenTests() => Show("brandt");

    private static ArmyInitSystem Soldier => (ArmyInitSystem)GarageManager.Instance.GetVehicle()!;
    /// <summary>
    /// Usable while the editor's game mode is registered, so a test has to open weapon_slot first.
    /// </summary>
    private static ArmyWeaponSlotGameMode Mode => GameModeManager.Instance.GetGameMode<ArmyWeaponSlotGameMode>()!;
    private ArmyWeaponPanel_ViewBinding Presets => _game.View<ArmyWeaponPanel_ViewBinding>();
    private ArmyWeaponSlotPanel_ViewBinding Editor => _game.View<ArmyWeaponSlotPanel_ViewBinding>();
    private GameDialog_ViewBinding Dialog => _game.View<GameDialog_ViewBinding>();
    private IDisplay Display => _game.Host.Service<DisplayService>().Display;

    public void Dispose()
    {
        _game.Dispose();
        _home.Dispose();
    }

    [Fact]
    public void Presets_are_made_filled_renamed_and_deleted_and_outlive_a_restart()
    {
        Assert.Equal(["mp40", "panzerschreck"], Carried(Soldier));
        Assert.InRange(VehiclePerformanceManager.Instance.GetVehiclePerformance(Soldier).triangleCount, 1000, 150_000);
        Open("weapon_preset", UDocUIEnum.ARMY_WEAPON_PANEL);
        // The one preset there is cannot be deleted, so a soldier keeps something to carry.
        Assert.False(Presets.DeletePresetButton.IsEnabled);
        _game.Click(Presets.AddPresetButton);
        // Escape cancels the question for a name, and no preset may come of it.
        _game.Press(Key.Escape);
        Assert.Single(Loadouts.GetPresets());

        // A blank name is replaced by a numbered one, "New preset 2", under which the preset is
        // found and deleted below.
        Answer(Presets.AddPresetButton, " ");
        Answer(Presets.AddPresetButton, "Hunter");
        _game.Click(Row(Presets.WeaponPickList, "card-name", "StG 44"));
        // Clicking the card of the secondary slot directs the next pick to that slot and changes
        // which weapons the list begins with.
        _game.Click(Presets.SecondarySlotCard);
        Assert.Equal(["TT-33", "P38", "MP 40"], Labels(Presets.WeaponPickList, "card-name").Take(3).Select(label => label.Text));
        _game.Click(Row(Presets.WeaponPickList, "card-name", "P38"));
        Assert.Equal(("StG 44", "P38", "8"), (Presets.PrimarySlotName.Text, Presets.SecondarySlotName.Text, Presets.DetailMagValue.Text));
        // The blanks around the name are cut off, as the list of presets shows below.
        Answer(Presets.RenamePresetButton, " Stalker ");

        // Deleting applies to the selected preset, so the row is clicked first.
        _game.Click(Row(Presets.PresetList, "preset-name", "New preset 2"));
        _game.Click(Presets.DeletePresetButton);
        _game.Click(Dialog.ConfirmButton);
        Assert.Equal(["Default", "Stalker"], Labels(Presets.PresetList, "preset-name").Select(label => label.Text));
        // Selects the preset that the soldier is to carry. Closing the panel then rebuilds him,
        // hence the wait before his weapons are read.
        _game.Click(Row(Presets.PresetList, "preset-name", "Stalker"));
        _game.Click(Presets.CloseButton);
        GarageVisit.WaitForVehicle(_game);
        Assert.Equal(["stg44", "p38"], Carried(Soldier));

        Restart("brandt");
        Assert.Equal(["stg44", "p38"], Carried(Soldier));
        // The choice of a preset belongs to one soldier: aliev still carries the default although
        // brandt has changed his.
        Show("aliev");
        Assert.Equal(["mp40", "panzerschreck"], Carried(Soldier));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_weapon_that_is_gone_shows_a_warning_and_is_replaced_but_stays_in_its_preset()
    {
        // Written straight into the store, since the panel offers no weapon with such a guid.
        Loadouts.SetPresetWeapon(Loadouts.GetPresets()[0].guid, Loadouts.PrimarySlot, new WeaponInfo { assetGuid = "gone" });
        Open("weapon_preset", UDocUIEnum.ARMY_WEAPON_PANEL);
        // The lost weapon shows dashes and a warning in its own slot, while the secondary slot
        // stays free of one.
        Assert.Equal(("--", "--", true, false), (Presets.PrimarySlotName.Text, Presets.DetailRofValue.Text, _game.IsSeen(Presets.PrimarySlotWarning), _game.IsSeen(Presets.SecondarySlotWarning)));
        Assert.Single(Labels(Presets.PresetList, "preset-warning"));

        // Without a change, the soldier is not rebuilt.
        ArmyInitSystem before = Soldier;
        _game.Press(Key.Escape);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.ARMY_WEAPON_PANEL));
        Assert.Same(before, Soldier);
        // The stored guid is left alone, and the replacement, mp40, comes in when the weapons are
        // loaded.
        Assert.Equal(("gone", "mp40"), (Loadouts.GetPresets()[0].primaryGuid, Loadouts.LoadPlayerWeapons("brandt")[0].GetLoadGUID()));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void In_a_battle_that_bars_a_weapon_its_preset_cannot_be_picked_and_says_why()
    {
        // The new preset copies the default one, so just its primary weapon makes the difference.
        // It is made brandt's current preset before the battle begins, to see what happens when
        // the choice is already barred.
        ArmyWeaponPreset barred = Loadouts.CreatePreset("Hunter", Loadouts.GetPresets()[0]);
        Loadouts.SetPresetWeapon(barred.guid, Loadouts.PrimarySlot, Loadouts.FindWeapon("ptrd", Loadouts.GetAllWeapons())!);
        Loadouts.SetCurrentPreset("brandt", barred.guid);
        List<VehicleInfo> offered = VehicleInfoManager.Instance.ResolveVehicleGuids(["brandt"]);
        GameModeManager.Instance.StartGameMode(new HighRanks());
        UDocUIManager.Instance.ShowGameComponentUI<VehiclePickXmlCtrl>(UDocUIEnum.VEHICLE_PICK_PANEL, screen => screen.Show(isForcePick: true, offered));
        _game.Run(1);

        VehiclePickPanel_ViewBinding pick = _game.View<VehiclePickPanel_ViewBinding>();
        Assert.Equal([true, false], pick.VPWeaponPresetBar.Children.Select(chip => chip.IsEnabled));
        // The current preset is barred, so the pick screen shows the weapon of the default preset,
        // MP 40, in its place.
        Assert.Equal(("MP 40", false), (pick.VPPrimaryWeaponName.Text, _game.IsSeen(pick.VPShellSection)));

        _game.Click(pick.VPPrimaryWeaponCard);
        _game.Run(1);
        // The preset panel, unlike the pick screen, shows the weapon that is really stored, with a
        // warning beside it.
        Assert.Equal(("PTRD", true), (Presets.PrimarySlotName.Text, _game.IsSeen(Presets.PrimarySlotWarning)));
        // The list leaves out the one weapon that the mode bars.
        Assert.Equal(Roster.Weapons.Length - 1, Presets.WeaponPickList.ItemCount);
        // Replacing the barred weapon makes the current preset valid, so the pick screen must
        // return to it with the StG 44.
        _game.Click(Row(Presets.WeaponPickList, "card-name", "StG 44"));
        _game.Click(Presets.CloseButton);
        _game.Run(0.2f);
        Assert.Equal("StG 44", pick.VPPrimaryWeaponName.Text);

        _game.Click(pick.VPWeaponPresetBar.Children[0]);
        _game.Run(0.1f);
        Assert.Equal(("Default", "MP 40"), (Loadouts.GetCurrentPreset("brandt")!.name, pick.VPPrimaryWeaponName.Text));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_grip_is_changed_undone_redone_exported_and_saved_for_one_soldier()
    {
        Open("weapon_slot", UDocUIEnum.ARMY_WEAPON_SLOT_PANEL);
        _game.Click(Editor.SlotLeftHandButton);
        // The height that belongs to the values shipped with the weapon. Undo and the other
        // soldier are compared with it later.
        float shipped = LeftWrist(Mode.Soldier).Y;
        Assert.False(Editor.SlotUndoButton.IsEnabled);
        // A comma has to be accepted as the decimal sign: "-0,17" must be read as -0.17.
        Enter(Editor.SlotPosYField, "-0,17");
        Assert.Equal(-0.17f, LeftWrist(Mode.Soldier).Y, 0.002f);
        _game.Click(Editor.SlotUndoButton);
        Assert.Equal(shipped, LeftWrist(Mode.Soldier).Y, 0.002f);
        _game.Click(Editor.SlotRedoButton);
        Assert.Equal((-0.17f, false), (Editor.SlotPosYField.Value, Editor.SlotRedoButton.IsEnabled));

        _game.Click(Editor.SlotCopyButton);
        _game.Click(Editor.SlotExportButton);
        // Copying and exporting must give the same text, so the file is compared with the
        // clipboard.
        string exported = File.ReadAllText(Path.Combine(GamePaths.User, "WeaponSlot", "MP 40-slot.json"));
        Assert.Equal(Display.Clipboard, exported);
        // White space is removed first, so the check covers the content and the order of the keys
        // but not the layout.
        Assert.StartsWith("{\"rightHandTargetOffset\":{\"x\":0,\"y\":0,\"z\":0},", string.Concat(exported.Where(letter => !char.IsWhiteSpace(letter))));
        // The exported text is read back and resolved to a full set of values. It must equal the
        // session's state, so nothing may be lost on the way.
        Assert.True(Mode.Session.Snapshot().Equals(ArmyWeaponSlotSnapshot.Capture(ArmyWeaponSlotConfig.Resolve(RecordJson.Read<ArmyWeaponSlotConfig>(exported)))));

        _game.Click(Editor.SlotSaveButton);
        // Saving without choosing a scope stores the grip for this soldier alone.
        Assert.Equal((true, false), (_game.IsSeen(Editor.SlotOverrideCharacterTag), _game.IsSeen(Editor.SlotOverrideUniversalTag)));
        _game.Press(Key.Escape);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
        // The markers of the handles must not stay behind in the garage's scene.
        Assert.Null(Scene.Find("WeaponSlotMarker"));
        Assert.Empty(_game.Errors);

        Restart("aliev");
        // The grip was saved for brandt, so aliev must still hold the weapon as it was shipped.
        Assert.Equal(shipped, LeftWrist(Soldier).Y, 0.002f);
        VehicleInfo brandt = VehicleInfoManager.Instance.GetVehicleInfoByGuid("brandt", checkKey: true)!;
        // A soldier built outside the garage must take the saved grip too. His weapons are set in
        // the callback, before he has finished loading.
        ArmyInitSystem fighter = CreateVehicleUtility.CreateArmyBot(brandt, Vector3.UnitX * 3, Quaternion.Identity, TeamManager.Team.blue, isAttack: false,
            unit => ((ArmyInitSystem)unit).weaponInfos = Loadouts.LoadPlayerWeapons("brandt"));
        _game.RunUntil(() => fighter.IsLoaded, atMostSeconds: 20);
        Assert.Equal(-0.17f, LeftWrist(fighter).Y, 0.002f);

        // Values that are saved for all soldiers also apply to this one. Saving the weapon's default values removes the saved ones.
        Show("brandt");
        Open("weapon_slot", UDocUIEnum.ARMY_WEAPON_SLOT_PANEL);
        _game.Click(Editor.SlotScopeUniversalButton);
        _game.Click(Editor.SlotSaveButton);
        // Saving for all soldiers takes the place of the value kept for brandt, so the tag of the
        // character disappears.
        Assert.Equal((false, true), (_game.IsSeen(Editor.SlotOverrideCharacterTag), _game.IsSeen(Editor.SlotOverrideUniversalTag)));
        _game.Click(Editor.SlotResetButton);
        _game.Click(Editor.SlotSaveButton);
        Assert.Equal(("", ""), (Overrides.Read("mp40@brandt"), Overrides.Read("mp40")));
    }

    [Fact]
    public void Handles_go_where_they_are_put_and_another_weapon_begins_a_new_history()
    {
        Show("aliev");
        Open("weapon_slot", UDocUIEnum.ARMY_WEAPON_SLOT_PANEL);
        ArmyWeaponSlotEditSession session = Mode.Session;
        // The animation is stopped, or the bones would move between placing a handle and reading
        // it back.
        Mode.Soldier.character!.animator!.Speed = 0;
        foreach (EArmyWeaponSlotHandle handle in Enum.GetValues<EArmyWeaponSlotHandle>())
        {
            Assert.True(session.TryGetHandlePose(handle, out Vector3 place, out Quaternion turn));
            (place, turn) = (place + new Vector3(0.02f, -0.03f, 0.01f), ArmyWeaponSlotEditSession.HasRotation(handle) ? Turn.Euler(5, 10, 0) * turn : turn);
            session.SetHandlePosition(handle, place);
            // For a handle without rotation, turn still holds the value just read, so this call
            // passes back what was there.
            session.SetHandleRotation(handle, turn);
            session.Apply();
            _game.Run(0.1f);
            // The handle is read back after the pose was applied and time has passed. A dot
            // product above 0.9999 allows a difference of about 1.6 degrees.
            session.TryGetHandlePose(handle, out Vector3 reached, out Quaternion turned);

            // Do not check this for the right elbow's handle, which moves along with the arm that it rotates.
            if (handle != EArmyWeaponSlotHandle.RightElbow)
                Assert.True(Vector3.Distance(place, reached) < 0.002f && MathF.Abs(Quaternion.Dot(turn, turned)) > 0.9999f, $"{handle} is at {reached}, not at {place}.");
        }

        _game.Click(Editor.SlotWeaponButton);
        Assert.False(_game.IsSeen(Editor.SlotRotationRow));
        Enter(Editor.SlotPosXField, "1e30");
        // A number that is far too large makes no step in the history. Undo being disabled also
        // shows that the direct calls on the session above left none.
        Assert.False(Editor.SlotUndoButton.IsEnabled);
        Enter(Editor.SlotPosXField, "0.2");
        Assert.True(Editor.SlotUndoButton.IsEnabled);

        // Closing the editor with unsaved changes asks first.
        _game.Press(Key.Escape);
        Assert.Equal(LocalizationManager.Format("UnsavedWillBeLost", LocalizationManager.Get("ExitModeConfirm")), GameDialog.Question);
        // Escape declines the question, so the editor stays open with its changes.
        _game.Press(Key.Escape);
        _game.Click(Row(Editor.SlotWeaponList, "item-name", "DP-27"));
        // The click on another weapon asks as well, and the old weapon remains until the question
        // is confirmed.
        Assert.Equal("MP 40", Editor.SlotWeaponNameLabel.Text);
        _game.Click(Dialog.ConfirmButton);
        _game.RunUntil(() => !Mode.IsLoadingSoldier, atMostSeconds: 20);
        Assert.Equal(("DP-27", false), (Editor.SlotWeaponNameLabel.Text, Editor.SlotUndoButton.IsEnabled));
        // The weapon under edit fills both slots of the editor's soldier.
        Assert.Equal(["dp27", "dp27"], Carried(Mode.Soldier));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_whole_drag_is_one_step_of_the_history_and_only_hands_can_be_turned()
    {
        Open("weapon_slot", UDocUIEnum.ARMY_WEAPON_SLOT_PANEL);
        _game.Click(Editor.SlotLeftHandButton);
        Vector3 shipped = LeftWrist(Mode.Soldier);
        Mode.Session.TryGetHandlePose(EArmyWeaponSlotHandle.LeftHand, out Vector3 wrist, out _);
        Camera eye = Mode.FreeCamSystem!.RenderCamera!;
        // A click that does not move the handle must leave no empty step in the history.
        _game.Click(eye.WorldToScreen(wrist).AsVector2());
        Assert.Empty(Mode.GetCommands().ExecutedCommands);
        _game.Drag(eye.WorldToScreen(wrist).AsVector2(), eye.WorldToScreen(wrist - Vector3.UnitY * 0.1f).AsVector2());
        // The wrist is moved through positions on the screen, which is less exact than typing a
        // number, hence the wider tolerance.
        Assert.Equal(shipped.Y - 0.1f, LeftWrist(Mode.Soldier).Y, 0.015f);
        Assert.Single(Mode.GetCommands().ExecutedCommands);

        _game.Hold(Key.LeftCtrl);
        _game.Press(Key.Z);
        // The key has to be let go, or it would count as held during the clicks that follow.
        _game.LetGo(Key.LeftCtrl);
        Assert.Equal(shipped.Y, LeftWrist(Mode.Soldier).Y, 0.002f);

        _game.Click(Editor.SlotRotateButton);
        Assert.Equal(EGizmoType.Rotation, TransformGizmoManager.Instance.Mode);
        _game.Click(Editor.SlotLeftElbowButton);
        // An elbow has no rotation, so choosing it must switch the gizmo back to moving and
        // disable the button.
        Assert.Equal((EGizmoType.Position, false), (TransformGizmoManager.Instance.Mode, Editor.SlotRotateButton.IsEnabled));
        _game.Click(Editor.SlotExitButton);
        Assert.Null(TransformGizmoManager.Instance.Target);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_finger_drags_a_handle_or_turns_the_view_but_never_both()
    {
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        Open("weapon_slot", UDocUIEnum.ARMY_WEAPON_SLOT_PANEL);
        Mode.Session.TryGetHandlePose(EArmyWeaponSlotHandle.RightHand, out Vector3 wrist, out _);
        FreeCamera camera = Mode.FreeCamSystem!.CameraController!;
        (float yaw, Vector2 handle) = (camera.YawDeg, Mode.FreeCamSystem.RenderCamera!.WorldToScreen(wrist).AsVector2());
        // The swipe starts on the handle: it makes one command, and the camera's yaw must stay
        // exactly the same.
        Swipe(handle);
        Assert.Equal((1, yaw), (Mode.GetCommands().ExecutedCommands.Count, camera.YawDeg));

        // This swipe starts 250 pixels beside the handle. The count of commands stays at one, and
        // the yaw must change by more than 1 degree.
        Swipe(handle + new Vector2(250, 0));
        Assert.Single(Mode.GetCommands().ExecutedCommands);
        Assert.NotEqual(yaw, camera.YawDeg, 1f);
        Assert.Empty(_game.Errors);

        void Swipe(Vector2 from)
        {
            // Seven events, 8 pixels apart: the finger goes down at 0, moves from 8 to 40 and
            // comes up at 48. Time runs after each, so they are not handled in one go.
            for (int step = 0; step <= 6; step++)
            {
                InputEventKind kind = step switch { 0 => InputEventKind.TouchDown, 6 => InputEventKind.TouchUp, _ => InputEventKind.TouchMove };
                _game.Host.Service<InputDevices>().Queue(new InputEvent(kind) { Device = 1, Position = from + new Vector2(8 * step, 0) });
                _game.Run(0.06f);
            }
        }
    }

    [Fact]
    public void Presets_that_cannot_be_read_give_way_to_the_default_and_stay_until_something_is_chosen()
    {
        // The texts break in different ways: no object, a wrong type, a missing list, a preset
        // full of nulls, and a text cut off in the middle.
        foreach (string text in (string[])["null", "[1]", "{\"presets\":null}", "{\"presets\":[{\"guid\":null,\"name\":null,\"primaryGuid\":null}]}", "{\"presets\":[{\"guid\""])
        {
            CommonDataManager.Instance.SetPropertyValue(Loadouts.Group, Loadouts.PresetsKey, text);
            Assert.Equal(["mp40", "panzerschreck"], Loadouts.LoadPlayerWeapons("brandt").Select(weapon => weapon.GetLoadGUID()));
        }

        // The store now holds the last text of the loop, the one that is cut off.
        string damaged = Stored();
        Open("weapon_preset", UDocUIEnum.ARMY_WEAPON_PANEL);
        // Opening the panel shows the default preset but must not write it over the damaged text.
        // Picking a weapon, below, may.
        Assert.Equal(("MP 40", "{\"presets\":[{\"guid\"", damaged), (Presets.PrimarySlotName.Text, damaged, Stored()));
        _game.Click(Row(Presets.WeaponPickList, "card-name", "StG 44"));
        Assert.Equal("stg44", Loadouts.LoadPlayerWeapons("brandt")[0].GetLoadGUID());
        Assert.Empty(_game.Errors);

        static string Stored() => CommonDataManager.Instance.GetPropertyValue(Loadouts.Group, Loadouts.PresetsKey, "");
    }

    [Fact]
    public void What_fails_in_the_editor_is_told_and_costs_nothing_else()
    {
        Open("weapon_slot", UDocUIEnum.ARMY_WEAPON_SLOT_PANEL);
        // A file that bears the folder's name keeps the export from creating the folder. It can be
        // written because nothing has been exported in this test yet.
        File.WriteAllText(Path.Combine(GamePaths.User, "WeaponSlot"), "in the way");
        _game.Click(Editor.SlotExportButton);
        Assert.StartsWith("Weapon slot export failed: ", Assert.Single(_game.Errors));

        Mode.LoadWeapon(new WeaponInfo { assetGuid = "gone", vehicleName = "gone" });
        _game.RunUntil(() => !Mode.IsLoadingSoldier, atMostSeconds: 20);
        Assert.Contains(_game.View<GameDialog_ViewBinding>().root.GetVisualDescendants().OfType<TextBlock>(), label => label.Text == "Error" && _game.IsSeen(label));
        // No soldier with a weapon is loaded at this point. Saving must do no harm, and picking a
        // weapon must still work afterwards.
        _game.Click(Editor.SlotSaveButton);
        _game.Click(Row(Editor.SlotWeaponList, "item-name", "MP 40"));
        _game.RunUntil(() => Mode.Session.IsBound, atMostSeconds: 20);
        Assert.Equal("MP 40", Editor.SlotWeaponNameLabel.Text);
    }

    [Fact]
    public void A_saved_grip_that_cannot_be_read_counts_as_none_and_stays_as_it_is()
    {
        // Values that are easy to recognize, saved for all soldiers. Each unreadable text of the
        // one soldier has to fall back to them.
        var common = new ArmyWeaponSlotSnapshot { leftHandTargetOffset = new Vector3(1, 2, 3) };
        Overrides.Set("mp40", "brandt", EArmyWeaponSlotOverrideScope.Universal, common);
        // Among them are 1e99, which is beyond the range of a float, a number written as text, and
        // an object without any value.
        foreach (string text in (string[])["{\"leftHandTargetOffset\":{\"x\":1", "{\"leftHandTargetOffset\":{\"x\":1e99}}", "{\"leftHandTargetOffset\":{\"x\":\"NaN\"}}", "{}", "null", "[1]"])
        {
            CommonDataManager.Instance.SetPropertyValue(Overrides.Group, "mp40@brandt", text);
            Assert.True(Overrides.TryGet("mp40", "brandt", out ArmyWeaponSlotSnapshot found) && found.Equals(common), text);
            // Reading must not repair or remove the text.
            Assert.Equal(text, Overrides.Read("mp40@brandt"));
        }
    }

    private static IEnumerable<string> Carried(ArmyInitSystem soldier) => soldier.Container!.weaponDataList.Select(weapon => weapon.itemGUID);

    /// <summary>
    /// The list keeps containers for the rows in view, and these need not come in order, so they
    /// are sorted by index. Hidden labels are dropped, so counting "preset-warning" counts the
    /// warnings that are shown.
    /// </summary>
    private static IEnumerable<TextBlock> Labels(VirtualizedList list, string name) =>
        list.GetRealizedContainers().OrderBy(list.IndexFromContainer).Select(row => row.Part<TextBlock>(name)).Where(label => label.IsEffectivelyVisible);

    /// <summary>
    /// Fails if the text is missing, occurs twice or belongs to a row that is not realized.
    /// </summary>
    private static TextBlock Row(VirtualizedList list, string name, string text) => Labels(list, name).Single(label => label.Text == text);

    /// <summary>Position of the left wrist relative to the weapon.</summary>
    private Vector3 LeftWrist(ArmyInitSystem soldier)
    {
        // The arm needs a moment to follow a change. Measuring in the weapon's space keeps the
        // soldier's own place and turn out of the result.
        _game.Run(0.1f);
        return soldier.Container!.weaponModels[0].Transform.ToLocal(soldier.character!.GetHumanoidBone(HumanBone.LeftHand)!.Position);
    }

    private void Show(string soldier)
    {
        GarageManager.Instance.LoadVehicle(VehicleInfoManager.Instance.GetVehicleInfoByGuid(soldier, checkKey: true)!);
        GarageVisit.WaitForVehicle(_game);
    }

    /// <summary>
    /// The home is kept, so the second game starts from what the first one saved. Views of the
    /// first game are invalid afterwards.
    /// </summary>
    private void Restart(string soldier)
    {
        _game.Dispose();
        _game = GarageVisit.Begin();
        Show(soldier);
    }

    private void Open(string entry, UDocUIEnum screen)
    {
        _game.Run(0.2f);
        // The menu buttons carry their entry's name in Tag, so the search does not depend on the
        // language.
        _game.Click(_game.View<GaragePanel_ViewBinding>().root.GetVisualDescendants().OfType<Button>().Single(button => Equals(button.Tag, entry)));
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(screen), atMostSeconds: 10);
        _game.Run(0.5f);
    }

    private void Answer(Button asks, string text)
    {
        _game.Click(asks);
        _game.Run(0.2f);
        _game.Type(text);
        _game.Click(Dialog.ConfirmButton);
        _game.Run(0.2f);
    }

    private void Enter(FloatField field, string text)
    {
        _game.Click(field);
        // The old number is selected so that typing replaces it, and Enter hands the new value
        // over.
        field.SelectAll();
        _game.Type(text);
        _game.Press(Key.Enter);
    }

    private sealed class HighRanks : BaseGameMode
    {
        /// <summary>
        /// A narrow range of ranks that bars the ptrd, so the test does not depend on the rules of
        /// a real mode.
        /// </summary>
        public override (int Min, int Max) GetArmyWeaponRankRange() => (8, 10);
        public override bool IsOfflineMode() => true;
    }
}
