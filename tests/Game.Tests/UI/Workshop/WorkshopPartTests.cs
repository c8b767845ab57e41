/*
 * Plays the workshop through simulated clicks and drags, to check parts whose geometry the player
 * can change. The constructor enters the mode on a fixed map and waits until both the window and
 * the part catalogue are ready. Each test then equips parts, picks one so that the inspector shows
 * it, edits it, and reads the result from the binding of its rule. Edits complete over later
 * frames, so the tests run the game until the mode is no longer busy before they look.
 */
using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.VehicleWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.Workshop;
using Xunit;
using Point = Avalonia.Point;

namespace Vantrel.Tests.UI.Workshop;

/// <summary>Parts whose shape the player defines in the vehicle workshop: wheels, meshes, models from files.</summary>
public sealed class WorkshopPartTests : IDisposable
{
    private const string Cube = "b3a7e2d1-50c4-4f7a-8e36-1d9c42f80a61";

    private readonly PartsHome _home = new();
    private readonly VehicleDIYGameMode _mode;

    public WorkshopPartTests()
    {
        // Written before the mode is entered, so that the choice of map is already there when the
        // workshop starts.
        CommonDataManager.Instance.SetPropertyValue(VehicleDIYSettingKeys.Group, VehicleDIYSettingKeys.BackgroundMap, "proving-ground");
        _mode = _home.Enter();
        // A shown window is not enough: the part that holds imported models must also be known
        // before a test can equip it.
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_WORKSHOP_UI) && DIYDataManager.Instance.HasGuid(MeshPartTests.Holder), atMostSeconds: 30);
    }

    private static VehicleWorkshopMainWindow_ViewBinding View => PlayerHands.OpenView<VehicleWorkshopMainWindow_ViewBinding>();
    private HeadlessGame Game => _home.Game;

    public void Dispose() => _home.Dispose();

    [Fact]
    public void Wheels_follow_the_drawing_in_one_step()
    {
        string hull = Pick(_home.Equip(PartsHome.Hull));
        Assert.True(Game.IsSeen(View.InspectorSchematic));
        var gear = (DIYProceduralTrackReference)_mode.GetBinding(hull)!.reference!;
        float before = gear.GetRightWheels()[0].LocalPosition.Z;
        _mode.GetRule(hull)!.GetCustomProperties(out DIYUserCustomizeProceduralTrackProperty? record);
        // A rule that was never customised has no record, so the defaults of the part stand in,
        // and the layout below is computed from valid values.
        record ??= (DIYUserCustomizeProceduralTrackProperty)_mode.GetBinding(hull)!.baseData.CreateDefaultProperty();

        var layout = new TrackSchematicLayout((DIYProceduralTrackData)_mode.GetBinding(hull)!.baseData, record);
        (Vector2 least, Vector2 most) = layout.GetBounds();
        Avalonia.Size room = View.InspectorSchematic.Bounds.Size;
        // The smaller ratio is taken so that the drawing fits both ways. In a room of 428 by 228,
        // a drawing of 8 by 2 gives min(400 / 8, 200 / 2) = 50 pixels per unit.
        double scale = Math.Min((room.Width - 28) / (most.X - least.X), (room.Height - 28) / (most.Y - least.Y));
        Vector2 wheel = layout.Wheels.First(static wheel => wheel.Part == ETrackSchematicPart.RoadWheel).Center - (least + most) / 2;
        // The middle of the drawing lies in the middle of the control. Y is subtracted because it
        // grows upwards in the drawing but downwards on the screen.
        var place = new Point(room.Width / 2 + wheel.X * scale, room.Height / 2 - wheel.Y * scale);
        int steps = _mode.GetCommands().ExecutedCommands.Count;
        // Moving by 0.3 * scale pixels means 0.3 units in the drawing, which the wheel must show
        // as a shift along its local Z.
        Game.Drag(At(place), At(place + new Point(0.3 * scale, 0)));
        // Gives the edit time to begin; the mode may not be busy yet, and the wait below would
        // then end at once.
        Game.Run(0.1f);
        Game.RunUntil(() => !_mode.IsBusy, atMostSeconds: 10);
        Assert.Equal(before + 0.3f, First(), 0.02f);
        // The whole drag must add a single command, so that one undo takes it back.
        Assert.Equal(steps + 1, _mode.GetCommands().ExecutedCommands.Count);

        _mode.RollCommand();
        Game.Run(0.1f);
        Game.RunUntil(() => !_mode.IsBusy, atMostSeconds: 10);
        Assert.Equal(before, First(), 1e-3f);

        // The engine's section shows only its own rows, and those above all sections.
        Game.Click(View.InspectorCatEngineButton);
        Assert.True(Game.IsSeen(Row("maxSpeed")!));
        Assert.Null(Row("roadWheelRadius"));
        Assert.Empty(Game.Errors);

        // Looks the reference up on each call, since an edit may replace the object that was there
        // before.
        float First() => ((DIYProceduralTrackReference)_mode.GetBinding(hull)!.reference!).GetRightWheels()[0].LocalPosition.Z;
        Vector2 At(Point point) => Game.Ui().ToScreen(View.InspectorSchematic.TranslatePoint(point, Game.Ui().Root)!.Value);
    }

    [Fact]
    public void A_face_is_drawn_out_by_clicks()
    {
        // The inner call runs first and yields the rule of the hull, to which the cube is then
        // attached.
        string cube = Pick(_home.Equip(Cube, _home.Equip(PartsHome.Hull)));
        // The label itself is only text, so the search climbs to the enclosing inspector row and
        // clicks the button in it.
        Game.ScrollAndClick(Row("Edit")!.GetLogicalAncestors().OfType<Panel>().First(static panel => panel.Classes.Contains("g-insp-row")).Part<Button>("row-button"));
        Assert.Equal(EEditType.Plyform, _mode.CurEditType.Get());
        Transform place = _mode.Plyform.selectedMesh!.Transform;
        // One unit above the origin of the part lies on its upper face, so a click on that point
        // of the screen selects the face.
        Vector3 roof = _mode.FreeCamSystem!.RenderCamera!.WorldToScreen(place.ToWorld(Vector3.UnitY));
        Game.Click(new Vector2(roof.X, roof.Y));
        Assert.Single(_mode.Plyform.GetSelectedFace());
        Game.Click(View.PfExtrudeButton);

        // The handles follow the selected face. A mere click on them is neither a step nor a click on the part behind.
        _mode.CurGizmoType.Set(EGizmoType.Position);
        Game.Run(0.1f);
        // The extrusion has raised the face by 0.2, from a local height of 1 to 1.2.
        roof = place.ToWorld(Vector3.UnitY * 1.2f);
        Assert.InRange(Vector3.Distance(roof, TransformGizmoManager.Instance.Target!.Position), 0, 1e-3f);
        // The reach grows with the distance to the camera, so the grip stays on the handle at any
        // zoom. At a distance of 10 it lies 0.45 from the centre.
        float handle = 0.045f * Vector3.Distance(roof, _mode.FreeCamSystem.RenderCamera.Transform.Position);
        Vector3 grip = _mode.FreeCamSystem.RenderCamera.WorldToScreen(roof + TransformGizmoManager.Instance.Target.Forward * handle);
        Game.Click(new Vector2(grip.X, grip.Y));
        // The one command is the extrusion, and the face is still the only one selected.
        Assert.Equal((1, 1), (_mode.GetCommands().ExecutedCommands.Count, _mode.Plyform.GetSelectedFace().Count));
        Game.Drag(new Vector2(grip.X, grip.Y), new Vector2(grip.X, grip.Y + 20));
        Assert.Equal(2, _mode.GetCommands().ExecutedCommands.Count);
        _mode.RollCommand();

        // Undo of the extrusion leaves five of the nine selected faces.
        Game.Click(View.PfInvertSelectionButton);
        // A cube has six faces and the extrusion adds four sides. Of these ten, one was selected,
        // so inverting leaves nine.
        Assert.StartsWith("9 ", View.PfStatusLabel.Text);
        _mode.RollCommand();
        Assert.StartsWith("5 ", View.PfStatusLabel.Text);
        // Brings the extrusion back before face editing ends, as the height of 1.2 is checked on
        // the finished part.
        _mode.ReDoCommand();
        Game.Click(View.PfObjectButton);
        Game.RunUntil(() => _mode.CurEditType.Get() == EEditType.Object && !_mode.IsBusy, atMostSeconds: 5);
        Assert.Equal(1.2f, ((DIYPlyformReference)_mode.GetBinding(cube)!.reference!).plyformMesh!.Shape.Positions.Max(static corner => corner.Y), 1e-4f);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_model_follows_its_file_and_outlives_it()
    {
        string path = Path.Combine(_home.Mods.FullName, "body.glb");
        string hull = _home.Equip(PartsHome.Hull), part = Pick(_home.Equip(MeshPartTests.Holder, hull));
        File.WriteAllBytes(path, MeshPartTests.WriteModel("HitBox/Front_80"));
        Game.RunUntilCompleted(PlayerHands.Part<VehicleWorkshopThirdPartyUIComponent>().AsyncImportModel(_mode.GetRule(part)!, path, isManual: true));
        WaitForArmor(80);
        _mode.RollCommand();
        // The undone import must leave the part in place but without any hit box.
        Game.RunUntil(() => !_mode.IsBusy && _mode.GetBinding(part)!.reference!.HitBoxs.Length == 0, atMostSeconds: 10);
        _mode.ReDoCommand();
        WaitForArmor(80);

        // The workshop checks the file for changes from time to time.
        Game.Run(2);
        // With the hull picked, the file changes while its part is not selected; the new armour
        // must arrive once the part is picked again.
        Pick(hull);
        File.WriteAllBytes(path, MeshPartTests.WriteModel("HitBox/Front_85"));
        Pick(part);
        WaitForArmor(85);
        // This change happens while the part stays picked. The bytes are kept to cut them in half
        // later.
        byte[] next = MeshPartTests.WriteModel("HitBox/Front_90");
        File.WriteAllBytes(path, next);
        WaitForArmor(90);

        // An incomplete file changes nothing.
        Assert.Empty(Game.Errors);
        File.WriteAllBytes(path, next[..(next.Length / 2)]);
        // Waits for the reported error first, which proves that the broken file was really read
        // before the armour is checked again.
        Game.RunUntil(() => Game.Errors.Count > 0, atMostSeconds: 10);
        Game.Run(0.5f);
        WaitForArmor(90);

        File.Delete(path);
        // With the file gone, a full rebuild can only get the armour of 90 from what was kept of
        // the model.
        Game.RunUntilCompleted(_mode.AsyncApplyRuleChanges(isIncrement: false));
        WaitForArmor(90);

        // The binding may be missing during a rebuild, hence the null check. The pattern demands
        // exactly one hit box.
        void WaitForArmor(int armor) => Game.RunUntil(() => !_mode.IsBusy && _mode.GetBinding(part)?.reference is { HitBoxs: [{ } plate] } && plate.Armor == armor, atMostSeconds: 20);
    }

    /// <summary>
    /// Picks the part and runs on briefly so that the inspector can follow; returns the guid to
    /// allow nesting.
    /// </summary>
    private string Pick(string ruleGuid)
    {
        _mode.PickInHierarchy(ruleGuid);
        Game.Run(0.1f);
        return ruleGuid;
    }

    /// <summary>
    /// Compares with the translated label and gives null if no row has it, on which the check for
    /// hidden rows relies.
    /// </summary>
    private static TextBlock? Row(string field) => View.InspectorFields.GetLogicalDescendants().OfType<TextBlock>().FirstOrDefault(text => text.Text == LocalizationManager.Get(field));
}
