/*
 * Assembles a vehicle from its loaded model: the model is checked, placed and frozen, then core
 * components are added, armour, drives and guns are wired, the body is released and a pawn is
 * created. The steps pass their results on through referenceManager, vehicleComponents and Entity,
 * and read them without null checks, so each relies on the earlier ones. The asynchronous steps
 * test the token after waiting, so that a cancelled assembly ends with an exception instead of
 * working on. A vehicle on show takes the same steps but gets a garage pawn, without controller or
 * weapon input.
 */
namespace Vantrel.Core;

// Steps of the assembly, in their order.
public sealed partial class VehicleInitSystem
{
    private const string HullMaterial = "vehiclecollider.mat";

    /// <summary>Reduces the drag of vehicles under moon gravity.</summary>
    private const float MoonDragDivisor = 6;

    /// <summary>Places the model and freezes its body. Returns whether the vehicle gets tracks with links.</summary>
    private async Task<bool> PrepareModelRoot(SceneObject model, CancellationToken token)
    {
        InstanceMesh = model;
        InitEntity(model.Transform);
        if (model.Get<CollisionProxy>() is null)
            model.Add<CollisionProxy>();

        VehicleComponentsReferenceManager parts = model.Get<VehicleComponentsReferenceManager>() ??
            throw new InvalidOperationException("its model does not say which of its parts is what");
        referenceManager = parts;
        diyReferenceManager = model.Get<DIYVehicleComponentsReferenceManager>();
        // An empty list means that the builder named no parts, so the whole model is searched.
        // This must come before the lists are used for bounds, paint and wiring below.
        if (parts.renderers.Count == 0)
            model.Collect(parts.renderers);
        if (parts.HitBoxs.Count == 0)
            model.Collect(parts.HitBoxs);
        // Must precede the bounds below, which include the internal modules; dropped modules would
        // otherwise enlarge them.
        if (!CanEnableModule())
            DropModules(parts);

        parts.mainBody ??= model.Transform.Children.FirstOrDefault(static child => child.Object.Name == "MainBody") ??
            throw new InvalidOperationException("its model has no MainBody");
        RigidBody body = parts.VehiclePhysic ?? throw new InvalidOperationException("its model has no rigid body");
        // The same list object is shared, so a later change to it shows in both places.
        vehicleComponents.renderers = parts.renderers;
        vehicleComponents.mainBodyTransform = parts.mainBody;
        vehicleComponents.rigidbody = body;

        // The model still stands at the origin, so its boxes in world space are also its local boxes.
        hitboxBounds = GenerateHitBoxAABB(model.Transform, [.. parts.HitBoxs, .. parts.InternalModules], parts.TurretSceneNode?.Transform);
        GenerateFractureAABB(parts.mainBody, model.Transform);

        // Keeps only the heading: a forward of (0.6, 0.5, 0.6) becomes (0.6, 0, 0.6), which is a
        // level turn of 45 degrees. Pitch and roll of the spawn point are lost.
        Anchor.Rotation = Turn.Look(Anchor.Forward with { Y = 0 });
        Anchor.Position = AtDraught(Anchor.Position);
        model.Transform.SetParent(Anchor, keepWorldPose: false);
        model.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        // Brings the physics engine up to date with the new parent and pose before the body itself
        // is placed.
        Physics.SyncTransforms();
        body.UseGravity = false;
        body.Position = Anchor.Position;
        body.Rotation = Anchor.Rotation;
        // Together with the disabled gravity this holds the vehicle still over the frames that
        // assembly takes. ReleasePhysicsFreeze ends it.
        body.Constraints = Freeze.All;

        if (diyReferenceManager is null)
            await PaintModel(model, parts, token);
        await FrameBudget.ThrottleAsync(token);
        token.ThrowIfCancellationRequested();
        return HasBeltsOfLinks();
    }

    /// <summary>
    /// Creates material copies for this vehicle, so that its paint and dirt can differ
    /// from others of its kind. Simple tracks keep their own material, whose texture scrolls.
    /// </summary>
    private async Task PaintModel(SceneObject model, VehicleComponentsReferenceManager parts, CancellationToken token)
    {
        await ApplySRPMat(model.Collect<CoreRPMatComponent>(inactive: true), parts.renderers.Where(renderer => !parts.IsSimpleTrack(renderer)), isSmoothness: true, _ownedMaterials);
        token.ThrowIfCancellationRequested();
    }

    private async Task<(MultiInputWrapperManageComponent, Identity)> CreateCoreComponents(CancellationToken token)
    {
        vehicleRemoveManagerModule = Entity!.Add<VehicleRemoveManagerModule>();
        OnVehicleDestroyed.AddListener(vehicleRemoveManagerModule.Clean);

        RigidBody body = vehicleComponents.rigidbody!;
        // Only ships take their mass from the data here; other vehicles keep the mass of the
        // model's body in this step.
        if (groundType == EGroundControlType.Ship)
            body.Mass = vehicleTextData!.GetMass();
        // Drag of 0.6 becomes 0.1 under moon gravity. Angular drag is not divided.
        body.Drag = vehicleTextData!.GetDrag() / (GameDataManager.IsMoonGravity ? MoonDragDivisor : 1);
        body.AngularDrag = vehicleTextData.GetAngularDrag();

        // A walker needs no interpolation, since it moves in every frame, not in physics steps.
        body.Interpolation = groundType == EGroundControlType.MechController ? Interpolation.None : Interpolation.Interpolate;
        body.Detection = CollisionDetection.Discrete;
        // Has to run before SetLayers, because it chooses colliders by the layers that the model
        // came with, and SetLayers overwrites some of them.
        DisableTurretColliders();

        MultiInputWrapperManageComponent input = Entity.Add<MultiInputWrapperManageComponent, MultiInputWrapperManageConfig>(new() { initSystem = this });

        // On show the identity gets an empty configuration, so it carries no team and no reference
        // to this system.
        Identity identity = Entity.Add<Identity, IdentityConfig>(IsOnShow ? default : new()
        {
            team = OwnerTeam,
            netType = InstanceNetType,
            vehicleType = VehicleInfo.Type.Ground,
            initSystem = this
        });

        PhysicsMaterial? material = await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<PhysicsMaterial>(HullMaterial);
        token.ThrowIfCancellationRequested();
        // Takes the colliders on the main body's own object, not those of its children.
        foreach (Collider collider in referenceManager!.mainBody!.Object.Components.OfType<Collider>())
            collider.Material = material;

        SetLayers();
        await FrameBudget.ThrottleAsync(token);
        token.ThrowIfCancellationRequested();
        return (input, identity);
    }

    private void WireVehicleSystems(MultiInputWrapperManageComponent input, Identity identity)
    {
        // Copied in order, since a plate's index is its place in this list. WireArmour runs after
        // the list is filled.
        vehicleComponents.HitBoxes.AddRange(referenceManager!.HitBoxs);
        WireArmour();
        // Stored before the drives are wired, because vehicleComponents.vehicleController is read
        // through it and is null until then.
        vehicleComponents.multiInputWrapper = input;
        input.PostInit();
        WireDrives();
        vehicleComponents.identity = identity;
        WireFireSystems();
    }

    private void ReleasePhysicsFreeze()
    {
        RigidBody body = vehicleComponents.rigidbody!;
        body.Position = Anchor.Position;
        body.Rotation = Anchor.Rotation;
        body.Velocity = Vector3.Zero;
        body.AngularVelocity = Vector3.Zero;
        // A mech's body is kinematic, so forces and the gravity enabled below do not move it.
        body.IsKinematic = vehicleTextData!.MechParameter.isMech;
        body.UseGravity = true;

        // Hold a boat on display upright where there is no water: it would fall over on its keel.
        body.Constraints = IsOnShow && groundType == EGroundControlType.Ship && !OceanManager.Instance.IsOceanEnabled ? Freeze.Rotation : Freeze.None;
        AttachTrailers();
        DIYAssemblyKinematicGuard.RestoreAll(InstanceMesh!);
    }

    private void SpawnPawnAndController()
    {
        // Leaves battleVehiclePawn null and returns before possession, so a vehicle on show has
        // neither controller nor light and weapon input.
        if (IsOnShow)
        {
            GarageVehiclePawn shown = Entity!.Add<GarageVehiclePawn, GarageVehiclePawnConfig>(new() { vehicleInitSystem = this });
            basePawn = vehicleComponents.basePawn = shown;
            vehicleComponents.baseVehiclePawn = shown;
            return;
        }

        BattleVehiclePawn pawn = Entity!.Add<BattleVehiclePawn, BattleVehiclePawnConfig>(
            new() { vehicleInitSystem = this, vehicleName = VehicleName, hp = CurPlayerStateParam.Health });
        basePawn = vehicleComponents.basePawn = pawn;
        vehicleComponents.baseVehiclePawn = pawn;

        AddRadarKeys();
        Entity.Add<VehicleLightInputComponent, VehicleLightInputComponentConfig>(new() { vehicleInitSystem = this });
        Entity.Add<VehicleWeaponInputComponent, VehicleWeaponInputComponentConfig>(new() { vehicleInitSystem = this });

        // The pawn must have its controller before it is stored in the components: from then
        // on, IsLocalPlayer() depends on that controller, and no longer on the vehicle's role.
        PossessOrSpawnDefault(pawn, IsLocalPlayer());
        vehicleComponents.battleVehiclePawn = pawn;
    }

    private void FinalizeComponents()
    {
        RegisterLuaBehaviors();
        RegisterAttachments();
        vehicleComponents.rigidbody!.MovePosition(Anchor.Position);
        AddDecalComponent();
        GetOrCreateGunMarkComponent();
    }

    private void PostActivate(Identity identity)
    {
        LinkFireSystems();
        // The decal component is added in FinalizeComponents, so that step must have run before
        // this one.
        Entity!.Get<VehicleDecalComponent>()!.PostInit();
        if (!IsOnShow)
            SetIdentityOwner(identity, CurPlayerStateParam.Health);
    }

    private static void DropModules(VehicleComponentsReferenceManager parts)
    {
        foreach (InternalModule module in parts.InternalModules)
            module.Object.Active = false;
        // The modules' objects stay in the model, inactive. The new list keeps later steps from
        // finding them.
        parts.InternalModules = [];
    }

    /// <summary>Until the vehicle dies, only the turret's colliders for hits are on. The turret of a wreck may lie on the ground.</summary>
    private void DisableTurretColliders()
    {
        foreach (Collider collider in referenceManager!.TurretSceneNode?.Collect<Collider>() ?? [])
        {
            // The shift binds tighter than & and |. For a collider on layer 3 the left side is 8,
            // and the collider stays on if the mask contains that bit.
            if ((1 << collider.Object.Layer & (RayUtil.ArmourMask | 1 << SceneLayers.HitBoxAABBLayer)) != 0)
                continue;

            collider.Enabled = false;
            OnVehicleDestroyed.AddListener(() =>
            {
                // The collider may have been removed with its part before the vehicle dies.
                if (collider.Exists())
                    collider.Enabled = true;
            });
        }
    }

    private void SetLayers()
    {
        VehicleComponentsReferenceManager parts = referenceManager!;
        ToVehicleLayer(parts.mainBody!.Object);
        // Looks only at direct children of the turret node; without a node or a child of that name
        // the step is skipped.
        if (parts.TurretSceneNode?.Transform.Children.FirstOrDefault(static child => child.Object.Name == "Turret") is { } turret)
            ToVehicleLayer(turret.Object);
        foreach (SceneObject? track in (SceneObject?[])[parts.LeftTrack, parts.RightTrack])
        {
            if (track is not null)
                track.Layer = SceneLayers.VehicleRig;
        }

        // Changes the wheel's own object only, unlike ToVehicleLayer, which also visits the
        // meshes.
        foreach (Transform wheel in (Transform[])[.. parts.LeftWheels, .. parts.RightWheels, .. parts.LeftUpperWheels, .. parts.RightUpperWheels])
            wheel.Object.Layer = SceneLayers.VehicleRig;
    }

    /// <summary>Sets the layer of the part and its meshes. Armour and modules below keep their own.</summary>
    private static void ToVehicleLayer(SceneObject part)
    {
        part.Layer = SceneLayers.VehicleRig;
        foreach (MeshRenderer renderer in part.Collect<MeshRenderer>())
        {
            // The part itself always changes layer, but a mesh whose layer is in the armour mask
            // is passed over, so that rays against armour still find it.
            if ((1 << renderer.Object.Layer & RayUtil.ArmourMask) == 0)
                renderer.Object.Layer = SceneLayers.VehicleRig;
        }
    }
}
