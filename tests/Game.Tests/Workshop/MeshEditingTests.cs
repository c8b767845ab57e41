/*
 * Exercises the workshop's mesh editor with clicks, drags and commands, and compares the resulting
 * shapes. EditCube starts each test with a hull that carries one cube whose mesh is open for
 * editing. Stored turns a mesh into the bytes that a design saves, so two states can be compared
 * exactly, and MeshOf looks up the mesh that a rule is bound to at that moment. Steps that rebuild
 * parts take several frames, so the tests let the game run until these are done before they look
 * at the result.
 */
using System.Numerics;
using Network.Client;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;
using Vantrel.Core.VehicleWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Xunit;

namespace Vantrel.Tests.Workshop;

/// <summary>Mesh editing in the workshop, through the same calls as its screen: clicks, drags and buttons.</summary>
public sealed class MeshEditingTests
{
    private const string Cube = "b3a7e2d1-50c4-4f7a-8e36-1d9c42f80a61";

    [Theory, InlineData(1), InlineData(2), InlineData(3)]
    public void All_that_is_modelled_can_be_undone_and_done_again(int seed)
    {
        using var home = new PartsHome();
        (VehicleDIYGameMode mode, PlyformMesh mesh) = EditCube(home);
        byte[] first = Stored(mesh);
        // The seed makes the edits repeatable, so a failure can be run again with the same number.
        var dice = new Random(seed);
        for (int i = 0; i < 200; i++)
            EditAtRandom(mode, dice);

        byte[] last = Stored(mesh);
        Assert.NotEqual(first, last);
        int steps = mode.GetCommands().ExecutedCommands.Count;
        // An edit may leave no step, and flipping twice may leave two, hence at most 400 for 200
        // edits. The lower bound makes sure that enough of them had an effect.
        Assert.InRange(steps, 100, 400);
        // Going all the way back and forth compares bytes, so a step that restores nearly the same
        // shape fails as well.
        for (int i = 0; i < steps; i++)
            mode.RollCommand();
        Assert.Equal(first, Stored(mesh));
        for (int i = 0; i < steps; i++)
            mode.ReDoCommand();
        Assert.Equal(last, Stored(mesh));

        // The history ends with the editing, and the result stays with the part.
        mode.EditObject();
        Assert.Empty(mode.GetCommands().RolledCommands);
        // The cube was equipped last, so its rule is the last one. Its buffer must already hold
        // the edited mesh, because the full rebuild below makes the shape from the rule.
        Assert.True(mode.GetRules()[^1].TryGetCustomBuffer(out byte[]? kept));
        Assert.Equal(last, kept);
        home.Game.RunUntilCompleted(mode.AsyncApplyRuleChanges(isIncrement: false));
        Assert.Equal(last, Stored(MeshOf(mode)));
        Assert.Empty(home.Game.Errors);
    }

    [Fact]
    public void A_click_selects_what_lies_under_it_and_a_drag_is_one_step()
    {
        using var home = new PartsHome();
        (VehicleDIYGameMode mode, PlyformMesh mesh) = EditCube(home);
        RuntimePlyformContainer editor = mode.Plyform;
        Camera eye = CamManager.Instance.GetGameCamera()!;
        PolyFace roof = mesh.Shape.Faces[0];
        // The click lies beside the centre of the roof, yet the handle must stand at the centre,
        // at (0, 1, 0) of the mesh. Its Z axis must point along the normal of the face, which is
        // straight up.
        Click(mesh.Transform.ToWorld(new Vector3(0.1f, 1, 0.1f)), isAdditive: false);
        Assert.Equal([roof], editor.GetSelectedFace());
        Assert.True((editor.GetPosition() - mesh.Transform.ToWorld(Vector3.UnitY)).Length() < 1e-4f);
        Assert.Equal(Vector3.UnitY, Vector3.Transform(Vector3.UnitZ, editor.GetRotation()), static (a, b) => (a - b).Length() < 1e-4f);

        Vector3 from = editor.GetPosition();
        // Each call gives the place where the handle should be, not a distance to add. The last
        // one is 0.5 above the start, so the roof ends at 1 + 0.5 = 1.5; if the five moves were
        // added up, it would end at 2.5.
        editor.OnPositionBeginDrag();
        for (int i = 1; i <= 5; i++)
            editor.OnPositionDragging(from + Vector3.UnitY * i * 0.1f);
        // While the drag lasts, the renderer shows a dynamic mesh. At the end it must show the
        // mesh of the part again, and the five moves must have become a single command.
        Assert.IsType<DynamicMesh>(mesh.Object.Get<MeshRenderer>()!.Mesh);
        editor.OnPositionEndDrag();
        Assert.Equal(1.5f, mesh.Shape.Positions.Max(static position => position.Y), 1e-4f);
        Assert.Same(mesh.Mesh, mesh.Object.Get<MeshRenderer>()!.Mesh);
        Assert.IsType<VehicleDIYPlyformMeshPositionCommand>(Assert.Single(mode.GetCommands().ExecutedCommands));

        // Make the roof twice as wide, and turn it by a right angle about its middle.
        editor.OnScaleBeginDrag();
        editor.OnScaleDragging(new Vector3(2, 1, 1));
        editor.OnScaleEndDrag();
        // The roof was 1 by 1, so the doubled side and the other one give 2 + 1 - 1 = 2. Adding X
        // and Z keeps the check independent of the side along which the handle's X axis runs.
        Assert.Equal(2, Size(roof).X + Size(roof).Z - 1, 1e-4f);
        Vector3 before = Size(roof);
        editor.OnRotationBeginDrag();
        editor.OnRotationDragging(Turn.Euler(0, 90, 0) * editor.GetRotation());
        editor.OnRotationEndDrag();
        // A right angle about the vertical axis swaps the extents along X and Z and leaves the
        // height as it was.
        Assert.True((Size(roof) - new Vector3(before.Z, before.Y, before.X)).Length() < 1e-3f);

        // Undo the three changes.
        for (int i = 0; i < 3; i++)
            mode.RollCommand();
        Assert.True((editor.GetPosition() - from).Length() < 1e-4f);

        // A click selects the edge of the face that is nearest to the pointer; another click with the key held deselects it.
        editor.CurEditType.Set(EPlyformEditType.Edge);
        // This point is 0.05 away from the edge at X = 0.5 and much farther from the other three
        // edges of the roof.
        Vector3 nearEdge = mesh.Transform.ToWorld(new Vector3(0.45f, 1, 0));
        Click(nearEdge, isAdditive: false);
        Assert.True(editor.TryGetOperation(out IPlyformOperation? operation));
        Assert.All(operation.GetSelectedIndexes(), index => Assert.Equal(0.5f, mesh.Shape.Positions[index].X));
        Click(nearEdge, isAdditive: true);
        Assert.Empty(operation.GetSelectedIndexes());

        // The two faces share this edge, so it counts only once.
        editor.ReverseSelect();
        // With nothing selected, reversing selects the whole cube: 12 edges and 6 faces. If shared
        // edges were counted for each face, there would be 24.
        Assert.Equal((12, 6), (operation.SelectedCount, editor.GetSelectedFace().Count));
        Click(nearEdge, isAdditive: true);
        // Without this edge, the two faces that meet there are no longer selected completely, so 6
        // faces become 4.
        Assert.Equal((11, 4), (operation.SelectedCount, editor.GetSelectedFace().Count));

        editor.CurEditType.Set(EPlyformEditType.Vert);
        Click(mesh.Transform.ToWorld(new Vector3(0.5f, 1, 0.5f)), isAdditive: false);
        Assert.True(editor.TryGetOperation(out operation));
        Assert.Equal(new Vector3(0.5f, 1, 0.5f), mesh.Shape.Positions[Assert.Single(operation.GetSelectedIndexes())]);
        Assert.Empty(home.Game.Errors);

        // WorldToScreen also returns a depth, which Select does not take. The pattern with var
        // matches any value, so it only names the point and the default is never used.
        void Click(Vector3 place, bool isAdditive) => editor.Select(eye.WorldToScreen(place) is var point ? new Vector2(point.X, point.Y) : default, isAdditive);

        // The extents are measured in the space of the mesh, so the place of the part in the world
        // does not matter.
        Vector3 Size(PolyFace face) => Bounds.Of([.. face.Indexes.Select(index => mesh.Shape.Positions[index])]).Size;
    }

    [Fact]
    public void What_is_selected_stays_so_after_a_step_back()
    {
        using var home = new PartsHome();
        (VehicleDIYGameMode mode, PlyformMesh mesh) = EditCube(home);
        RuntimePlyformContainer editor = mode.Plyform;
        Camera eye = CamManager.Instance.GetGameCamera()!;
        Vector3 roof = eye.WorldToScreen(mesh.Transform.ToWorld(new Vector3(0.1f, 1, 0.1f)));
        editor.Select(new Vector2(roof.X, roof.Y), isAdditive: false);
        // Undo takes the cube back to 6 faces, and the second extrusion works only if the roof is
        // still selected. It then adds 4 sides and raises the top from 1 to 3. With a lost
        // selection, there would be 6 faces and a height of 1.
        editor.Extrude(1);
        mode.RollCommand();
        editor.Extrude(2);
        Assert.Equal((10, 3f), (mesh.Shape.Faces.Count, mesh.Shape.Positions.Max(static position => position.Y)));

        // The handles move to the selection, in each selection mode.
        var places = new List<Vector3>();
        // Each of the two mode changes must report the handle exactly once, and the last report
        // must lie on the raised roof.
        editor.OnSelectionPositionChanged.AddListener(() => places.Add(editor.GetPosition()));
        editor.CurEditType.Set(EPlyformEditType.Vert);
        editor.CurEditType.Set(EPlyformEditType.Face);
        Assert.Equal(mesh.Transform.ToWorld(new Vector3(0, 3, 0)).Y, places[^1].Y, 1e-4f);
        Assert.Equal(2, places.Count);
    }

    [Fact]
    public void What_has_been_modelled_outlasts_a_whole_new_build()
    {
        using var home = new PartsHome();
        (VehicleDIYGameMode mode, PlyformMesh mesh) = EditCube(home);
        // The shape is changed directly, with no editor command that could store it. The full
        // rebuild must still keep it: 6 faces and 4 new sides make 10.
        mesh.Shape.Extrude([mesh.Shape.Faces[0]], 1);
        home.Game.RunUntilCompleted(mode.AsyncApplyRuleChanges(isIncrement: false));
        Assert.Equal(10, MeshOf(mode)!.Shape.Faces.Count);
    }

    /// <summary>If the mesh were larger, the design would load with the plain cube.</summary>
    [Fact]
    public void A_mesh_stays_small_enough_to_be_read_again()
    {
        using var home = new PartsHome();
        (VehicleDIYGameMode mode, PlyformMesh mesh) = EditCube(home);
        // Goes on until a subdivision adds no more faces, which is when the editor refuses to make
        // the mesh larger.
        for (int faces = 0; faces < mesh.Shape.Faces.Count;)
        {
            faces = mesh.Shape.Faces.Count;
            mode.Plyform.ReverseSelect();
            mode.Plyform.Subdivide();
        }

        Assert.Equal(mesh.Shape.Faces.Count, Wire.Read<PlyformData>(Stored(mesh)).Faces.Count);
        // Without this check, the test would also pass if the loop ended after the first few
        // rounds.
        Assert.True(mesh.Shape.Faces.Count > 10_000);
    }

    [Fact]
    public void Nothing_is_selected_of_the_next_mesh()
    {
        using var home = new PartsHome();
        (VehicleDIYGameMode mode, _) = EditCube(home);
        mode.Plyform.ReverseSelect();
        Assert.NotEmpty(mode.Plyform.GetSelectedFace());
        mode.EditObject();
        // The new cube becomes the last rule, so MeshOf finds its mesh and not the one whose faces
        // were selected before.
        home.Equip(Cube, mode.GetRules()[0].ruleGuid);
        mode.EditMesh(MeshOf(mode));
        Assert.Empty(mode.Plyform.GetSelectedFace());
    }

    [Fact]
    public void Parts_are_merged_where_they_stand_and_split_again()
    {
        using var home = new PartsHome();
        (VehicleDIYGameMode mode, PlyformMesh mesh) = EditCube(home);
        mode.EditObject();
        // Equipped parts are appended, so the positions in the list are known: hull 0, first cube
        // 1, second cube 2, and the item mounted on the second cube 3.
        DIYUserDefined.Rule hull = mode.GetRules()[0], target = mode.GetRules()[1];
        home.Equip(Cube, hull.ruleGuid);
        DIYUserDefined.Rule other = mode.GetRules()[2];
        (other.deltaPos, other.scaleSize) = (new SerializeVector3(3, 0, 0), new SerializeVector3(-1, 2, 1));
        home.Equip(PartsHome.Item, other.ruleGuid);
        DIYUserDefined.Rule mounted = mode.GetRules()[3];
        // The mounted part is moved off the centre of its mirrored and stretched parent. Its place
        // would change if the merge took over its offset without converting it.
        mounted.deltaPos = new SerializeVector3(0.2f, 0, 0);
        home.Game.RunUntilCompleted(mode.AsyncApplyRuleChanges(isIncrement: true));
        (byte[] alone, Vector3 place) = (Stored(mesh), PlaceOf(mounted));

        // The hull is in the list too, although it has no mesh of this kind. It must stay as it
        // is, while the other cube disappears into the target.
        var merge = new VehicleDIYMergePlyformCommand(target, [hull, other], mode);
        Assert.True(merge.HasMerged);
        mode.ExecuteCommand(merge, isReDo: false);
        Settle();
        Assert.Equal([hull, target, mounted], mode.GetRules());
        // The part that stood on the vanished cube now hangs on the target, but must not have
        // moved in the world.
        Assert.Equal((target.ruleGuid, true), (mounted.parentRuleGuid, Vector3.Distance(place, PlaceOf(mounted)) < 1e-4f));
        Assert.Equal(12, MeshOf(mode, 1).Shape.Faces.Count);
        // The second cube is twice as high, so the volumes are 1 + 2 = 3. Its scale of -1 along X
        // mirrors it; unless the merge turns its faces outwards again, its volume counts as
        // negative and the sum is -1.
        Assert.Equal(3, Volume(MeshOf(mode, 1).Shape), 1e-4f);
        // The second cube stands at 3 and reaches 0.5 to each side.
        Assert.Equal(3.5f, MeshOf(mode, 1).Shape.Positions.Max(static position => position.X), 1e-4f);

        mode.RollCommand();
        Settle();
        Assert.Equal(4, mode.GetRules().Count);
        Assert.Equal(alone, Stored(MeshOf(mode, 1)));
        Assert.Equal((other.ruleGuid, true), (mounted.parentRuleGuid, Vector3.Distance(place, PlaceOf(mounted)) < 1e-4f));
        mode.ReDoCommand();
        Settle();

        // One of the two merged bodies becomes a part of its own.
        mesh = MeshOf(mode, 1);
        // The first six faces belong to the target and the next six to the cube that was merged
        // into it, so skipping six picks that whole body.
        mode.ExecuteCommand(new VehicleDIYSplitPlyformCommand(mode, target, mesh, [.. mesh.Shape.Faces.Skip(6)]), isReDo: false);
        Settle();
        Assert.Equal(4, mode.GetRules().Count);
        // The body that was split off becomes a new rule at the end of the list. The target keeps
        // its volume of 1, and the new part has 2.
        Assert.Equal((1f, 2f), (MathF.Round(Volume(MeshOf(mode, 1).Shape), 3), MathF.Round(Volume(MeshOf(mode, 3).Shape), 3)));
        mode.RollCommand();
        Settle();
        Assert.Equal(3, Volume(MeshOf(mode, 1).Shape), 1e-4f);

        // Undo of the merge also reverts later edits, and redo restores them.
        mode.EditMesh(MeshOf(mode, 1));
        mode.Plyform.ReverseSelect();
        mode.Plyform.Subdivide();
        mode.EditObject();
        byte[] modelled = Stored(MeshOf(mode, 1));
        // The subdivision leaves no step of its own once the editor is closed, so a single step
        // back reaches the merge.
        mode.RollCommand();
        Settle();
        Assert.Equal(alone, Stored(MeshOf(mode, 1)));
        mode.ReDoCommand();
        Settle();
        Assert.Equal(modelled, Stored(MeshOf(mode, 1)));
        Assert.Empty(home.Game.Errors);

        // Commands that change parts start a rebuild that runs on over later frames. Bindings read
        // before it has finished may still be those of the previous build.
        void Settle() => home.Game.RunUntil(() => !mode.IsBusy, atMostSeconds: 10);

        // The place comes from the built object in the world, not from the rule, so it includes
        // the parents.
        Vector3 PlaceOf(DIYUserDefined.Rule rule) => mode.GetBinding(rule.ruleGuid)!.instanceObject!.Transform.Position;
    }

    /// <summary>A newer version of the game may still read it.</summary>
    [Fact]
    public void A_mesh_that_cannot_be_read_stays_in_its_part()
    {
        using var home = new PartsHome();
        (VehicleDIYGameMode mode, _) = EditCube(home);
        mode.EditObject();
        home.Equip(Cube, mode.GetRules()[0].ruleGuid);
        (DIYUserDefined.Rule sound, DIYUserDefined.Rule unread) = (mode.GetRules()[1], mode.GetRules()[2]);
        // Three bytes are no mesh, so the part keeps a buffer from which no shape can be made.
        unread.SetCustomBuffer([1, 2, 3]);
        home.Game.RunUntilCompleted(mode.AsyncApplyRuleChanges(isIncrement: true));
        mode.EditMesh(MeshOf(mode));
        Assert.Null(mode.Plyform.selectedMesh);
        // The unread part must not be offered for a merge, and the command must refuse it both as
        // the part that is taken in and as the one that takes in another.
        Assert.Empty(new MergePlyformItems(sound, mode).FilterLoadNames);
        Assert.False(new VehicleDIYMergePlyformCommand(sound, [unread], mode).HasMerged);
        Assert.False(new VehicleDIYMergePlyformCommand(unread, [sound], mode).HasMerged);
    }

    /// <summary>
    /// Returns a mode with the hull as rule 0 and the cube as rule 1, with the cube's mesh open in
    /// the editor.
    /// </summary>
    private static (VehicleDIYGameMode, PlyformMesh) EditCube(PartsHome home)
    {
        VehicleDIYGameMode mode = home.Enter();
        home.Game.RunUntil(static () => DIYDataManager.Instance.HasGuid(Cube), atMostSeconds: 30);
        // The inner call equips the hull and returns the id of its rule, on which the outer call
        // then mounts the cube.
        home.Equip(Cube, home.Equip(PartsHome.Hull));
        PlyformMesh mesh = MeshOf(mode);
        mode.EditMesh(mesh);
        return (mode, mesh);
    }

    /// <summary>
    /// A negative number means the last rule, which is the part equipped most recently. The mesh is
    /// looked up anew on each call, since a rebuild may have bound another object.
    /// </summary>
    private static PlyformMesh MeshOf(VehicleDIYGameMode mode, int rule = -1) =>
        ((DIYPlyformReference)mode.GetBinding(mode.GetRules()[rule < 0 ? ^1 : rule].ruleGuid)!.reference!).plyformMesh!;

    private static byte[] Stored(PlyformMesh mesh) => new DIYPlyformData().SaveMesh(mesh.Shape);

    /// <summary>
    /// Adds up the signed volumes of the tetrahedra between the origin and each triangle, a · (b ×
    /// c) / 6. The body must be closed. Faces that point inwards count as negative, so the result
    /// also shows whether a body is inside out.
    /// </summary>
    private static float Volume(PolyMesh mesh) => mesh.Faces.SelectMany(static face => face.Indexes.Chunk(3))
        .Sum(three => Vector3.Dot(mesh.Positions[three[0]], Vector3.Cross(mesh.Positions[three[1]], mesh.Positions[three[2]])) / 6);

    /// <summary>Selects random elements, and applies a random edit.</summary>
    private static void EditAtRandom(VehicleDIYGameMode mode, Random dice)
    {
        RuntimePlyformContainer editor = mode.Plyform;
        // The upper bound is exclusive, so this picks 1, 2 or 3.
        editor.CurEditType.Set((EPlyformEditType)dice.Next(1, 4));
        Camera eye = CamManager.Instance.GetGameCamera()!;
        PolyMesh shape = editor.selectedMesh!.Shape;
        // The count is checked first, as no corner could be picked from an empty shape.
        for (int i = 0, clicks = dice.Next(1, 6); i < clicks && shape.Positions.Count > 0; i++)
        {
            // A corner lies on the outline of the body, where a click can miss. Pulled a tenth
            // towards the origin of the mesh, (0.5, 1, 0.5) becomes (0.45, 0.9, 0.45).
            Vector3 place = eye.WorldToScreen(editor.selectedMesh.Transform.ToWorld(shape.Positions[dice.Next(shape.Positions.Count)] * 0.9f));
            editor.Select(new Vector2(place.X, place.Y), isAdditive: i > 0);
        }

        // A body with many faces gets no more of them, and a small one is never deleted completely.
        float size = (float)dice.NextDouble() * 0.2f + 0.01f;
        // With more than 60 faces, only 0 to 5 can come up, which leaves out extruding, bevelling
        // and subdividing.
        switch (dice.Next(shape.Faces.Count > 60 ? 6 : 10))
        {
            case 0: Drag(editor.OnPositionBeginDrag, () => editor.OnPositionDragging(editor.GetPosition() + new Vector3(size, -size, 0)), editor.OnPositionEndDrag); break;
            case 1: Drag(editor.OnRotationBeginDrag, () => editor.OnRotationDragging(Turn.Euler(10, 20, 0) * editor.GetRotation()), editor.OnRotationEndDrag); break;
            case 2: Drag(editor.OnScaleBeginDrag, () => editor.OnScaleDragging(new Vector3(1 + size, 1, 1 - size)), editor.OnScaleEndDrag); break;
            case 3: editor.SmoothFace(dice.Next(3)); break;
            // The condition holds for both numbers, and this case must stand before the plain 4
            // and 5: below 20 faces, it subdivides instead of merging or deleting.
            case 4 or 5 when shape.Faces.Count < 20: editor.Subdivide(); break;
            case 4: editor.Merge(dice.Next(2) == 0); break;
            case 5: editor.Delete(); break;
            case 6: editor.Extrude(size); break;
            case 7: editor.BevelEdges(size); break;
            case 8: editor.Subdivide(); break;
            case 9:
                // Flip the face back: if it stayed inside out, it could not be clicked again.
                editor.FlipNormal();
                editor.FlipNormal();
                break;
        }

        static void Drag(Action begin, Action step, Action end)
        {
            // The step runs twice, so each drag has several movements between its begin and its
            // end, as with a real pointer.
            begin();
            step();
            step();
            end();
        }
    }
}
