/*
 * Tests the parts that take their shape from the player: modelled bodies, plates with adjustable
 * sizes and imported glTF models. Place loads such a part outside the workshop and binds it to a
 * fresh rule. A test then writes properties or a buffer into that rule and has the part applied or
 * built again, as the rule alone changes nothing on the object. The results are read from the
 * armour, the renderers and rays cast against the hit boxes. WriteModel makes the model files in
 * memory, with node names that carry the roles.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Frontend.Runtime.Impl.GameImpl.Extension;
using SharpGLTF.Schema2;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.VehicleWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.UI.Framework;
using Xunit;
using Mesh = Vantrel.Engine.Mesh;
using Scene = Vantrel.Engine.Scene;

namespace Vantrel.Tests.Workshop;

/// <summary>Parts whose shape the player defines.</summary>
public sealed class MeshPartTests
{
    internal const string Cube = "b3a7e2d1-50c4-4f7a-8e36-1d9c42f80a61", Plate = "91e5c3f7-a2b6-4d08-8f5c-27a4d0e6b194", Holder = "2a84b7ce-e91d-4f60-b5c3-7f06a1d8e9b6";

    [Fact]
    public void A_modelled_body_is_stored_and_stops_shells_as_it_says()
    {
        using var field = new TestField();
        (DIYRuntimeBindingData binding, DIYPlyformReference body) = Place<DIYPlyformReference>(field.Game, Cube);
        var part = (DIYPlyformData)binding.baseData;
        var values = (DIYUserCustomizePlyformProperty)part.CreateDefaultProperty();
        // The values are only a copy for editing until SetCustomProperties puts them into the
        // rule, from which the part is then applied.
        values.meshType.SetValue(EMeshType.VisualHitBox);
        values.hitBoxArmor.SetValue(200);
        values.materialPreset.value = 99;
        binding.rule.SetCustomProperties(values);
        Apply(isPlayable: true);
        Assert.Equal(200, Assert.Single(body.HitBoxs).Armor);
        Assert.Empty(body.InternalModules);
        // The ray proves that the armour can be hit where the body stands, and not just that it is
        // listed.
        Assert.Same(body.HitBoxs[0], PlateBelow(4));

        // Edits of the mesh apply to the plate at once, and in every copy made from the design.
        body.plyformMesh!.Shape.Extrude([body.plyformMesh.Shape.Faces[0]], 1);
        body.plyformMesh.Refresh();
        Assert.Same(body.HitBoxs[0], PlateBelow(4));
        Assert.True(Physics.Raycast(new Vector3(0, 5, 0), -Vector3.UnitY, out RayHit high, 10, 1 << SceneLayers.HitBoxLayer));
        // From a height of 5, the ray meets the raised top at 2 after 3 metres. PlateBelow has
        // brought the physics up to date just before.
        Assert.Equal(3, high.Distance, 1e-3f);

        byte[] stored = part.SaveMesh(body.plyformMesh.Shape);
        (DIYRuntimeBindingData other, DIYPlyformReference copy) = Place<DIYPlyformReference>(field.Game, Cube);
        // The second body gets nothing but the stored bytes, so equal corners and equal bytes show
        // that saving loses nothing.
        other.rule.SetCustomBuffer(stored);
        field.Game.RunUntilCompleted(part.AsyncApplyMesh(copy, other, isBindComponents: false));
        Assert.Equal(body.plyformMesh.Shape.Positions, copy.plyformMesh!.Shape.Positions);
        Assert.Equal(stored, part.SaveMesh(copy.plyformMesh.Shape));
        Assert.Equal(2, other.editBoxCollider!.Size.Y, 1e-4f);

        // Invalid mesh data is logged, and changes nothing.
        Assert.Empty(field.Game.Errors);
        // The end of the data is cut off and replaced by three other bytes. The copy must keep its
        // 6 + 4 faces, and exactly one error is expected, so this test cannot end by checking for
        // an empty log.
        copy.RebuildMesh([.. stored[..^30], 1, 2, 3], 1);
        Assert.Single(field.Game.Errors);
        Assert.Equal(10, copy.plyformMesh.Shape.Faces.Count);

        // A body that only serves as a module is invisible in battle.
        values.meshType.SetValue(EMeshType.InternalModule);
        values.moduleType.SetValue(EInternalModuleType.Crew);
        values.crewGunner.SetValue(true);
        binding.rule.SetCustomProperties(values);
        Apply(isPlayable: true);
        // The same body must give up its hit box when it becomes a module, otherwise it would
        // count as both.
        Assert.Empty(body.HitBoxs);
        Assert.True(Assert.Single(body.InternalModules).IsGunnerRole);
        Assert.False(body.renderers[0].Enabled);

        void Apply(bool isPlayable) => field.Game.RunUntilCompleted(part.AsyncApplyMesh(body, binding, isPlayable));

        static BaseArmorMono? PlateBelow(float height)
        {
            // Physics keeps its own poses, so changes must be handed over before the ray is cast.
            // The ray is as long as its start is high, so it ends at height 0.
            Physics.SyncTransforms();
            Physics.Raycast(new Vector3(0.2f, height, 0.2f), -Vector3.UnitY, out RayHit hit, height, 1 << SceneLayers.HitBoxLayer);
            return BaseArmorMono.GetFromCollider(hit.Collider);
        }
    }

    [Fact]
    public void Controls_stretch_a_plate_away_from_its_slot()
    {
        using var field = new TestField();
        (DIYRuntimeBindingData binding, DIYBaseReference plate) = Place<DIYBaseReference>(field.Game, Plate);
        var part = (DIYProceduralMeshData)binding.baseData;
        var values = (DIYUserCustomizeProceduralMeshProperty)part.CreateDefaultProperty();
        values.properties[0].SetValue(0.25f);
        values.properties[1].SetValue(0.5f);
        values.properties[0].isEnabled = true;
        binding.rule.SetCustomProperties(values);

        // Rotated and scaled, the body still grows by the same number of metres along the axes of its slot.
        Transform slot = Scene.Create("slot").Transform;
        // The quarter turn lays the X axis of the slot along the Z axis of the world. The doubled
        // X scale of the plate therefore shows up in the Z size below.
        slot.SetPose(new Vector3(3, 0, 0), Turn.Euler(0, 90, 0));
        plate.Transform.SetParent(slot, keepWorldPose: false);
        plate.Transform.LocalScale = new Vector3(2, 1, 1);
        Mesh shaped = part.ApplyMesh(slot, plate.renderers[0], binding.rule, plate.ownedMeshes);
        // The bounds of the mesh are in its own space; only with the matrix of the plate do they
        // include its scale and the turn of the slot.
        Bounds room = shaped.Bounds.Transformed(plate.Transform.Matrix);
        Assert.Equal(2.5f, room.Size.Z, 1e-4f);
        Assert.Equal(0.6f, room.Size.Y, 1e-4f);

        values.isColliderEnabled.SetValue(true);
        binding.rule.SetCustomProperties(values);
        // The collider must follow the mesh that ApplyMesh has shaped, not the plain one of the
        // part, so the bounds are compared exactly.
        part.RefreshCollider(slot, plate.renderers[0], binding.rule, plate.ownedMeshes);
        Assert.Equal(shaped.Bounds, plate.renderers[0].Object.Get<MeshCollider>()!.Mesh!.Bounds);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void The_armour_of_a_plate_follows_each_change()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        string plate = home.Equip(Plate, home.Equip(PartsHome.Hull));
        // The second round changes a plate that already has armour. Single makes sure that the old
        // hit box was replaced or updated and no second one added.
        foreach (int armour in (int[])[30, 80])
        {
            // With two dollar signs, only double braces insert a value, so the single braces
            // remain part of the JSON.
            Assert.True(home.Ask(mode.SetRulePropertiesAsync(plate, $$"""{"armor": {"isEnabled": true, "value": {{armour}} } }""")).Ok);
            Assert.Equal(armour, Assert.Single(mode.GetBinding(plate)!.reference!.HitBoxs).Armor);
        }
    }

    [Fact]
    public void The_nodes_of_a_brought_model_take_their_roles()
    {
        using var field = new TestField();
        field.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        (DIYRuntimeBindingData binding, DIYThirdPartyReference holder) = Place<DIYThirdPartyReference>(field.Game, Holder);
        var part = (DIYThirdPartyData)binding.baseData;
        var values = (DIYUserCustomizeThirdPartyProperty)part.CreateDefaultProperty();
        values.modelPath.SetValue("/home/ana/body.glb");
        binding.rule.SetCustomProperties(values);
        // The first name of a path gives the role, and the name below it carries the values:
        // Front_80 becomes armour of 80, and Crew_90_5_Gunner a module with 90 hit points. The
        // nodes below Hull_LOD become its coarser levels.
        binding.rule.SetCustomBuffer(WriteModel("HitBox/Front_80", "Module/Crew_90_5_Gunner", "Visual/Hull_LOD/Far", "Visual/Hull_LOD/Farther", "Collider/Block"));
        Load();

        // Other players must not learn the folder of the file.
        string shared = new DIYUserDefined { rules = [binding.rule] }.ToLobby("").Rules[0].CustomPropertiesJson;
        // Only the name of the file may remain in what is sent to the lobby.
        Assert.Equal((false, true), (shared.Contains("ana"), shared.Contains("body.glb")));

        Assert.Equal(80, Assert.Single(holder.HitBoxs).Armor);
        Assert.Equal(90, Assert.Single(holder.InternalModules).HitPoint);
        LodGroup levels = holder.modelHolder!.Object.GetBelow<LodGroup>()!;
        // Hull_LOD has a cube of its own and two nodes below it, which makes three levels, from
        // the finest to the coarsest.
        Assert.Equal([0.4f, 0.3f, 0], levels.Levels.Select(static level => level.Height));
        Assert.Equal(SceneLayers.VehicleRig, levels.Object.Layer);
        // Only the three cubes below Visual are drawn. Those of the hit box, the module and the
        // collider must not count as renderers.
        Assert.Equal(3, holder.renderers.Length);
        Assert.Single(holder.renderers.Select(static renderer => renderer.Material).Distinct());
        Assert.All(holder.renderers, static seen => Assert.NotNull(seen.Object.GetBelow<DIYRuleGUIDViewData>()));

        // The model lies one metre to the right, two up and three towards the viewer of glTF, whose Z axis is reversed.
        Physics.SyncTransforms();
        // The model stands at (1, 2, 3) in the file and so at (1, 2, -3) in the game. Its cube
        // reaches up to 2.5, and 9 - 2.5 = 6.5.
        Assert.True(Physics.Raycast(new Vector3(1, 9, -3), -Vector3.UnitY, out RayHit hit, 20, 1 << SceneLayers.HitBoxLayer));
        Assert.Same(holder.HitBoxs[0], BaseArmorMono.GetFromCollider(hit.Collider));
        Assert.Equal(6.5f, hit.Distance, 1e-3f);

        // Loading the same file again changes nothing; a file that was written anew is loaded.
        SceneObject built = holder.HitBoxs[0].Object;
        // The buffer is the same as before, so the objects built from it must survive. A new
        // buffer must replace them.
        Load();
        Assert.False(built.IsGone);
        binding.rule.SetCustomBuffer(WriteModel("HitBox/Front_90"));
        Load();
        // The old object is only gone after the game has run on for a moment.
        field.Game.Run(seconds: 0.1f);
        Assert.True(built.IsGone);
        Assert.Equal(90, Assert.Single(holder.HitBoxs).Armor);
        Assert.Empty(field.Game.Errors);

        void Load() => field.Game.RunUntilCompleted(part.AsyncBuildInstance(binding, isBindComponents: false));
    }

    [Fact]
    public void A_model_that_was_written_anew_takes_no_memory_any_more()
    {
        using var field = new TestField();
        field.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        (DIYRuntimeBindingData binding, DIYThirdPartyReference holder) = Place<DIYThirdPartyReference>(field.Game, Holder);
        binding.rule.SetCustomProperties(binding.baseData.CreateDefaultProperty());

        // Unused models must be released, although the player could still undo each change.
        byte[][] files = [.. Enumerable.Range(1, 6).Select(static i => WriteModel($"HitBox/Front_{i}"))];
        WeakReference[] shown = [.. files.Select(Show)];
        // The first collection finds the objects that have finalizers, these then run, and the
        // second collection frees what they held on to.
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
        // The model that is shown must be alive, which also proves that the references were valid.
        // One more may linger, but not all six.
        Assert.InRange(shown.Count(static mesh => mesh.IsAlive), 1, 2);
        Assert.Equal(6, Assert.Single(holder.HitBoxs).Armor);
        // A released model must still come back from its file, as it would when the player undoes
        // a change.
        Show(files[0]);
        Assert.Equal(1, Assert.Single(holder.HitBoxs).Armor);

        // Keeps the strong reference to the mesh inside this call. If it were inlined, a leftover
        // local could keep the mesh alive during the collection.
        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference Show(byte[] file)
        {
            binding.rule.SetCustomBuffer(file);
            field.Game.RunUntilCompleted(((DIYThirdPartyData)binding.baseData).AsyncBuildInstance(binding, isBindComponents: false));
            field.Game.Run(seconds: 0.1f);
            return new WeakReference(holder.modelHolder!.Object.GetBelow<MeshRenderer>()!.Mesh);
        }
    }

    /// <summary>
    /// The file moves, for instance, when the player has a new computer, or when the design comes back in a package, which stores no folder.
    /// </summary>
    [Fact]
    public void A_model_whose_file_has_moved_is_found_at_its_new_place()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        home.Game.RunUntil(static () => DIYDataManager.Instance.HasGuid(Holder), atMostSeconds: 30);
        home.Equip(Holder, home.Equip(PartsHome.Hull));
        DIYUserDefined.Rule rule = mode.GetRules()[^1];
        // Both files hold the same model, so in the second round only the path differs. The import
        // must store it all the same.
        foreach (string name in (string[])["old.glb", "new.glb"])
        {
            string path = Path.Combine(home.Mods.FullName, name);
            File.WriteAllBytes(path, WriteModel("HitBox/Front_80"));
            Assert.True(home.Ask(PlayerHands.Part<VehicleWorkshopThirdPartyUIComponent>().AsyncImportModel(rule, path, isManual: true)));
            Assert.True(rule.GetCustomProperties(out DIYUserCustomizeThirdPartyProperty? model));
            Assert.Equal(path, model.modelPath.GetValue());
        }
    }

    /// <summary>
    /// Waits for the part, loads and instantiates its model, and binds it to a rule that has only
    /// the id of the part, with no properties and no buffer yet. T must be the component on the
    /// root of that model.
    /// </summary>
    internal static (DIYRuntimeBindingData Binding, T Reference) Place<T>(HeadlessGame game, string guid) where T : DIYBaseReference
    {
        game.RunUntil(() => DIYDataManager.Instance.HasGuid(guid), atMostSeconds: 30);
        DIYBaseData part = DIYDataManager.Instance.GetData(guid)!;
        Task<SceneObject?> loading = SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<SceneObject>(part.ABLoadUri);
        game.RunUntilCompleted(loading);
        // The task has completed by now, so taking the result does not block; it throws the
        // exception if loading failed.
        SceneObject model = Scene.Instantiate(loading.GetAwaiter().GetResult()!);
        T reference = model.Get<T>()!;
        var binding = new DIYRuntimeBindingData { baseData = part, rule = new DIYUserDefined.Rule { itemGuid = guid }, instanceObject = model, reference = reference };
        reference.RefreshBound(binding);
        return (binding, reference);
    }

    /// <summary>A model with nodes at these paths. Each has a cube of one metre, except for the first of a path.</summary>
    internal static byte[] WriteModel(params string[] paths)
    {
        Mesh cube = new PolySurface(PolyMesh.Prism([new(-0.5f, -0.5f), new(-0.5f, 0.5f), new(0.5f, 0.5f), new(0.5f, -0.5f)], 1)).ToMesh();
        var file = ModelRoot.CreateModel();
        MeshPrimitive piece = file.CreateMesh("cube").CreatePrimitive();
        piece.Material = file.CreateMaterial("steel");
        piece.Material.InitializePBRMetallicRoughness();
        Accessor corners = file.CreateAccessor();
        // glTF has the Z axis reversed. Mirroring Z turns each triangle inside out, so its second
        // and third corners are swapped to undo that. The corners are written out for each
        // triangle, which makes a list of indices unnecessary.
        Vector3[] places = [.. cube.Indices.Chunk(3).SelectMany(static three => (int[])[three[0], three[2], three[1]]).Select(index => cube.Positions[index] * new Vector3(1, 1, -1))];
        corners.SetVertexData(file.UseBufferView(MemoryMarshal.AsBytes(places.AsSpan()).ToArray()), 0, places.Length, SharpGLTF.Memory.AttributeFormat.Float3);
        piece.SetVertexAccessor("POSITION", corners);

        Node root = file.UseScene(0).CreateNode("model");
        // Three different numbers, so that a swapped or reversed axis shows up in where the model
        // lands.
        root.LocalMatrix = Matrix4x4.CreateTranslation(1, 2, 3);
        foreach (string path in paths)
        {
            Node node = root;
            foreach ((int depth, string name) in path.Split('/').Index())
            {
                // An existing node of that name is used again, so Visual/Hull_LOD/Far and
                // Visual/Hull_LOD/Farther share their first two nodes.
                node = node.VisualChildren.FirstOrDefault(child => child.Name == name) ?? node.CreateNode(name);
                if (depth > 0)
                    node.Mesh = file.LogicalMeshes[0];
            }
        }

        return [.. file.WriteGLB()];
    }
}
