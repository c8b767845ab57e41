/*
 * Plays whole sessions in the vehicle workshop by mouse, keyboard and touch layout: building,
 * undoing, saving, test driving, loading and pasting. The constructor enters the mode and waits
 * for the window. The tests act through the controls of the view and check both the view and the
 * rules and bindings of the mode. Undo, Mount and similar helpers wait until the mode is idle
 * again, because a step begun while it is busy could meet a half-built vehicle.
 */
using System.Globalization;
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.VehicleWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.Workshop;
using Xunit;

namespace Vantrel.Tests.UI.Workshop;

/// <summary>A player in the vehicle workshop.</summary>
public sealed class WorkshopScreenTests : IDisposable
{
    private readonly PartsHome _home = new();
    private readonly VehicleDIYGameMode _mode;

    public WorkshopScreenTests()
    {
        // Has to precede entering the mode, which then starts on this map.
        CommonDataManager.Instance.SetPropertyValue(VehicleDIYSettingKeys.Group, VehicleDIYSettingKeys.BackgroundMap, "proving-ground");
        _mode = _home.Enter();
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_WORKSHOP_UI), atMostSeconds: 10);
    }

    private static VehicleWorkshopMainWindow_ViewBinding View => PlayerHands.OpenView<VehicleWorkshopMainWindow_ViewBinding>();
    private static GameDialog_ViewBinding Dialog => PlayerHands.OpenView<GameDialog_ViewBinding>();
    private HeadlessGame Game => _home.Game;

    public void Dispose() => _home.Dispose();

    [Fact]
    public void A_tank_is_built_by_clicks_moved_saved_and_driven()
    {
        // Without a hull no other part can be added, and the catalogue cannot be closed.
        Assert.False(Game.IsSeen(View.EquipTurretButton));
        Mount("T-34-85");
        Assert.False(Game.IsSeen(View.EquipOverlay));

        // An undo removes the hull, and a redo brings it back.
        Undo();
        // With no rules left, the catalogue must be open again, just as at the start.
        Assert.Equal((0, true), (_mode.GetRules().Count, Game.IsSeen(View.EquipOverlay)));
        Game.Click(View.RedoButton);
        // A binding appears while the part is still being built, so the wait also asks for an idle
        // mode.
        Game.RunUntil(() => _mode.bindings.Length == 1 && !_mode.IsBusy, atMostSeconds: 10);
        Game.Run(0.2f);
        Assert.False(Game.IsSeen(View.EquipOverlay));
        Assert.Equal(["1", "2", "3", "4"], Markers().Select(static marker => (string)marker.Content!));

        // The catalogue opens with the kind of part for which the slot is made, or with all parts.
        Assert.Equal(View.EquipAllButton, OpenSlot(1));
        Game.Click(View.EquipCloseButton);
        // The first slot of the hull preselects turrets, while the second one above preselects no
        // kind.
        Assert.Equal(View.EquipTurretButton, OpenSlot(0));
        // Clicking the kind that is already selected must not close the catalogue.
        Game.Click(View.EquipTurretButton);
        Assert.True(Game.IsSeen(View.EquipOverlay));
        Mount("Panther G");
        // Now that the turret sits in its slot, the first marker leads to the place for a gun.
        Assert.Equal(View.EquipGunButton, OpenSlot(0));
        Game.Click(View.EquipGunButton);
        Mount("Tiger E");
        Assert.Equal(3, _mode.bindings.Length);
        // The part mounted last is also the picked one, and its path lists its parents from the
        // hull down.
        Assert.Equal("T-34-85 (Hull)/Panther G (Turret)/Tiger E (Gun)", _mode.CurPickedRule.Get()!.FullPath);

        // Drags the gun's handle along its own X axis, starting on the shaft.
        Game.Press(Key.Digit1);
        // The gun was mounted last, so its rule is the last in the list. The object is kept to
        // check later that undo leaves the same one.
        DIYUserDefined.Rule gun = _mode.GetRules()[^1];
        Transform place = _mode.GetBinding(gun.ruleGuid)!.instanceObject!.Transform;
        Game.Run(0.2f);
        // Scales the offset with the distance to the camera, so that the point stays on the shaft:
        // at a distance of 20 it is 0.9 from the centre.
        Vector3 grip = place.Position + place.Right * (0.045f * Vector3.Distance(place.Position, _mode.FreeCamSystem!.RenderCamera!.Transform.Position));
        // An undo is handed to the drag as well; even so, the gun must still be there afterwards,
        // shifted by about 0.5.
        Game.Drag(At(grip), At(grip + place.Right * 0.5f), before: Undo);
        Game.RunUntil(() => !_mode.IsBusy, atMostSeconds: 5);
        Assert.Equal(0.5f, gun.deltaPos.x, 0.05f);
        // The field shows three decimals with a point, whatever the culture of the machine.
        Assert.Equal(gun.deltaPos.x.ToString("0.000", CultureInfo.InvariantCulture), View.InspectorFields.Part<TextField>("row-x-field").Value);
        Undo();
        // One undo must take back the move alone: the offset is exactly 0 and the gun is still the
        // last rule.
        Assert.Equal((0, gun), (gun.deltaPos.x, _mode.GetRules()[^1]));
        Assert.True(Game.IsSeen(View.RedoButton));

        // The vehicle needs a name before the test drive, so a dialog asks for it.
        Game.Click(View.TestDriveButton);
        Assert.False(_mode.CurTestDrive.Get());
        GameMainOverlay_ViewBinding files = PlayerHands.OpenView<GameMainOverlay_ViewBinding>();
        files.SaveNameField.Value = "Mongrel";
        Game.Click(files.SaveButton);
        // Saving goes on after the click, so the test waits until the design can be found by its
        // name.
        Game.RunUntil(static () => UserDIYDataManager.Instance.GetYamlVehicleInfo("Mongrel") is not null, atMostSeconds: 20);

        Game.RunUntil(() => !_mode.IsBusy, atMostSeconds: 10);
        Game.Click(View.TestDriveButton);
        Game.RunUntil(() => _mode.CurTestDrive.Get() && Game.IsSeen(View.StopActButton), atMostSeconds: 30);
        Assert.False(Game.IsSeen(View.TestDriveButton));
        Game.Run(3);
        Game.Hold(Key.LeftAlt);
        Game.Click(View.StopActButton);
        Game.LetGo(Key.LeftAlt);
        Game.RunUntil(() => !_mode.CurTestDrive.Get() && !_mode.IsBusy, atMostSeconds: 20);
        // The drive must hand back the vehicle with all three parts.
        Assert.Equal(3, _mode.bindings.Length);
        Assert.True(Game.IsSeen(View.TestDriveButton));

        // Loads a saved design. If changes would be lost the player has to agree, and the camera does not move meanwhile.
        VehicleWorkshopLoadSaveUIComponent designs = PlayerHands.Part<VehicleWorkshopLoadSaveUIComponent>();
        // Fills the list without leaving anything out, since loading below picks an entry by its
        // index.
        designs.RefreshLoadList(static _ => true);
        // The design was just saved, so nothing would be lost and it loads without a question.
        Assert.True(Load());
        Assert.False(_mode.WouldLoseWork);
        // Removing the gun makes a change that is not saved, which the next load would discard.
        Assert.True(_home.Ask(_mode.RemovePartAsync(gun.ruleGuid)).Ok);
        Assert.True(_mode.WouldLoseWork);
        // The design stays the same because the dialog now waits for an answer; the camera check
        // that follows runs while it is open.
        Assert.False(Load());
        Assert.False(Flies());
        Game.Click(Dialog.ConfirmButton);
        // Three rules again show that the saved design, with its gun, has replaced the changed
        // one.
        Game.RunUntil(() => _mode.GetRules().Count == 3 && !_mode.IsBusy, atMostSeconds: 20);
        Assert.True(Flies());
        Assert.Empty(Game.Errors);

        // Clicks a marker and returns the kind preselected in the catalogue. Throws unless exactly
        // one of the four buttons is selected.
        Button OpenSlot(int index)
        {
            Game.Click(Markers()[index]);
            return new[] { View.EquipAllButton, View.EquipTurretButton, View.EquipGunButton, View.EquipItemButton }.Single(static button => button.Classes.Contains("g-selected"));
        }

        // Asks for the first design in the list and tells whether the current one was exchanged
        // within two seconds; false means that something held it up.
        bool Load()
        {
            DIYUserDefined before = _mode.CurUserDefined.Get();
            designs.HandleLoad(0);
            Game.Run(2);
            return _mode.CurUserDefined.Get() != before;
        }

        // Holds the key for flying forward for half a second and tells whether the focus of the
        // camera moved.
        bool Flies()
        {
            Transform focus = _mode.FreeCamSystem!.CameraController!.target!;
            Vector3 before = focus.Position;
            Game.Hold(Key.W);
            Game.Run(0.5f);
            Game.LetGo(Key.W);
            return focus.Position != before;
        }
    }

    /// <summary>The touch controls of the camera make way for those of the vehicle.</summary>
    [Fact]
    public void Fingers_reach_the_controls_of_a_test_drive()
    {
        // Sets a finished design directly and saves it under a name, so that no dialog for the
        // name comes up before the drive.
        _mode.CurUserDefined.Set(DesignBuilder.Tank("t34_85", "panther_g").Design);
        Assert.True(_home.Ask(_mode.SaveVehicleAsync("Mongrel", overwrite: false, thumbnail: false)).Ok);
        View.MobileModeToggle.Value = true;
        Game.Run(0.2f);
        Assert.True(Game.IsSeen(View.MobileCameraCluster));

        _mode.EnterTestDrive();
        Game.RunUntil(() => Game.IsSeen(View.StopActButton), atMostSeconds: 30);
        Game.Run(1);
        Assert.False(Game.IsSeen(View.MobileCameraCluster));
        Avalonia.Point middle = Game.Ui().ToPanel(new Vector2(400, 300));
        // No visual of the workshop may lie at this point, or it would catch the touch before the
        // controls of the vehicle.
        Assert.False(View.root.GetVisualsAt(middle).Any());

        Game.Hold(Key.LeftAlt);
        Game.Click(View.StopActButton);
        Game.LetGo(Key.LeftAlt);
        Game.RunUntil(() => !_mode.CurTestDrive.Get() && !_mode.IsBusy, atMostSeconds: 20);
        Assert.True(Game.IsSeen(View.MobileCameraCluster));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void What_was_copied_can_be_pasted_when_it_is_gone()
    {
        _home.BuildTank();
        // Copied into an array, because the list of rules changes when parts are deleted and
        // pasted.
        DIYUserDefined.Rule[] tank = [.. _mode.GetRules()];
        VehicleWorkshopCopyPasteUIComponent clipboard = PlayerHands.Part<VehicleWorkshopCopyPasteUIComponent>();
        _mode.PickInHierarchy(tank[1].ruleGuid);
        clipboard.Copy();
        Game.Press(Key.Delete);
        Game.Run(1);
        Game.Click(Dialog.ConfirmButton);
        // Deleting the turret also removes what is mounted on it, so only the hull remains.
        Game.RunUntil(() => _mode.GetRules().Count == 1 && !_mode.IsBusy, atMostSeconds: 10);
        _mode.PickSlot("", tank[0].ruleGuid, 1);
        // Pasting works from the copy even though the source is gone, but with an empty slot
        // picked there is nothing to cut.
        Assert.Equal((true, false), (clipboard.CanPaste(), clipboard.CanCut()));
        clipboard.Paste();
        Game.RunUntil(() => !_mode.IsBusy, atMostSeconds: 10);
        // Compares the sorted items rather than the rules, so neither new rule guids nor another
        // order matter.
        Assert.Equal(tank.Select(static rule => rule.itemGuid).Order(), _mode.GetRules().Select(static rule => rule.itemGuid).Order());
        // The turret must exist once only and sit in slot 1 of the hull, the one picked before
        // pasting.
        Assert.Equal([(tank[0].ruleGuid, 1)], _mode.GetRules().Where(rule => rule.itemGuid == PartsHome.Turret).Select(static rule => (rule.parentRuleGuid, rule.targetSlotIndex)));
        Assert.Empty(Game.Errors);
    }

    private void Undo()
    {
        Game.Hold(Key.LeftCtrl);
        Game.Press(Key.Z);
        Game.LetGo(Key.LeftCtrl);
        Game.RunUntil(() => !_mode.IsBusy, atMostSeconds: 5);
    }

    /// <summary>
    /// Equips a part by its displayed name from the open catalogue, and returns when its binding
    /// exists and the mode is idle.
    /// </summary>
    private void Mount(string part)
    {
        int before = _mode.bindings.Length;
        Game.Run(0.1f);
        // Rows beyond the first ones appear only after a click on this button, so it is clicked
        // until none is visible.
        while (View.EquipList.Part<Panel>("group-body").Children.Count > 0 && More() is { } more)
            Game.ScrollAndClick(more);
        // Throws if the name is missing or occurs twice. From the name it climbs to the border of
        // the row, which also contains the button.
        Control row = View.EquipList.GetLogicalDescendants().OfType<TextBlock>().Single(name => name.Name == "item-name" && name.Text == part).FindLogicalAncestorOfType<Border>()!;
        Game.ScrollAndClick(row.Part<Button>("item-equip"));
        Game.RunUntil(() => _mode.bindings.Length > before && !_mode.IsBusy, atMostSeconds: 20);
        Game.Run(0.2f);
    }

    private Button? More() => View.EquipList.GetLogicalDescendants().OfType<Button>().FirstOrDefault(button => button.Name == "group-more" && Game.IsSeen(button));

    /// <summary>
    /// Leaves out markers that are faded out. The labels are sorted as text, so \"10\" would come
    /// before \"2\"; an index matches the label only up to nine markers.
    /// </summary>
    private static Button[] Markers() => [.. View.WorldLayer.GetLogicalDescendants().OfType<Button>().Where(static marker => marker.FindLogicalAncestorOfType<Panel>() is { Opacity: > 0 })
        .OrderBy(static marker => (string)marker.Content!, StringComparer.Ordinal)];

    /// <summary>
    /// Projects a point of the world onto the screen and drops the depth, as clicks need only two
    /// coordinates.
    /// </summary>
    private Vector2 At(Vector3 point)
    {
        Vector3 seen = _mode.FreeCamSystem!.RenderCamera!.WorldToScreen(point);
        return new Vector2(seen.X, seen.Y);
    }
}
