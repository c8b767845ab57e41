/*
 * Gives the vehicle its drives. CreateMotorSystems picks them by ground type and by the flags in
 * the parameters, and wraps each one so that the shared input component can steer it. For tracks,
 * the wheels get upright wrappers first, because CreateTracks needs the finished wheel arrays to
 * build nodes and links. The tracks it stores in vehicleComponents are what
 * AsyncApplyTrackMaterial later shades. WireDrives comes after the drives exist, since it finds
 * them again through the input component to add sounds and water effects.
 */
namespace Vantrel.Core;

// The drives of a vehicle, and its tracks.
public sealed partial class VehicleInitSystem
{
    /// <summary>Whether the vehicle gets tracks with links. They are expensive, so a setting can limit them to some vehicles.</summary>
    private bool HasBeltsOfLinks()
    {
        // Since && binds tighter than ||, a missing link matters only if both the data and the
        // model lack one. One source of node positions is enough: 0 bones and 12 track nodes pass,
        // 0 and 0 do not.
        if (CurEngineParam.TrackData is not { } data || !data.HasTrackMesh() && referenceManager!.TrackLink is null ||
            data.RelativeBones.Length + data.trackNodes.Count == 0 || data.TrackDistance <= 0)
        {
            return false;
        }

        // The graphics setting decides only for ordinary tracks. Forced tracks and those of
        // player-built vehicles get links whatever it says.
        ESuspensionOption choice = CommonDataManager.Instance.GetBaseGraphic().EffectiveSuspension;
        return isForceAdvanceTrack || data is DIYVehicleTrackData || choice == ESuspensionOption.all_players ||
            choice == ESuspensionOption.player_only && IsLocalPlayer();
    }

    private void CreateMotorSystems(MultiInputWrapperManageComponent input, bool hasBelts)
    {
        // Tracks and legs exclude each other, but the ship and script drives below come on top. A
        // TrackController vehicle with isShipControllerEnabled thus gets two drives, and one input
        // component holds both.
        if (groundType == EGroundControlType.TrackController)
            CreateTrackDrive(input, hasBelts);
        else if (groundType == EGroundControlType.MechController)
            CreateMechDrive(input);

        if (groundType == EGroundControlType.Ship || vehicleTextData!.ShipControllerParameter.isShipControllerEnabled)
            CreateShipDrive(input);
        if (groundType == EGroundControlType.Lua || vehicleTextData!.LuaVehicleControllerParameter.isLuaControllerEnabled)
            CreateLuaDrive(input);
    }

    private void CreateMechDrive(MultiInputWrapperManageComponent input)
    {
        // The jets are set up before the animator is checked, so they are initialised even if no
        // mech drive can be made.
        foreach (MechFireBurst jet in referenceManager!.mechFireBursts)
        {
            jet.fireBurstVFX = vehicleTextData!.MechParameter.fireBurstVFX;
            jet.Initialize();
        }

        // The CharacterController has to sit on the animator's RootMotionTarget itself. If
        // anything is missing, the method logs and returns without a drive, but the assembly goes
        // on, and CreateMotorSystems can still add a ship or script drive.
        if (referenceManager.mechAnimatorController?.Object.Get<Animator>() is not { Controller: not null, RootMotionTarget: { } rig } animator ||
            rig.Object.Get<CharacterController>() is not { } character)
        {
            GameLog.Error(LogModule.Vehicle, $"[{VehicleName}] Mech Animator Controller is missing!");
            return;
        }

        input.AddMapping(new GroundVehicleInputWrapper(Entity!.Add<MechController, MechControllerConfig>(
            new() { vehicleInitSystem = this, rigTransform = rig, animator = animator, characterController = character })));
        // The rig starts at the anchor. SyncTransforms hands the new position to physics at once;
        // otherwise queries could still find the character at its old place.
        rig.Position = Anchor.Position;
        Physics.SyncTransforms();
    }

    private void CreateShipDrive(MultiInputWrapperManageComponent input)
    {
        // Checked before the controller is added, so faulty parameters stop the assembly with an
        // exception and leave no ship drive on the entity.
        if (vehicleTextData!.ShipControllerParameter.FindFault() is { } fault)
            throw new InvalidOperationException($"it cannot swim: {fault}");

        ShipController drive = Entity!.Add<ShipController, ShipControllerConfig>(new() { initSystem = this });
        input.AddMapping(new GroundVehicleInputWrapper(drive));
        drive.InitializeModules(referenceManager!.InternalModules);
    }

    /// <summary>
    /// Raises or lowers the start position of a boat to its draught, or it would begin with a plunge. Some spawn points lie below the
    /// surface.
    /// </summary>
    internal Vector3 AtDraught(Vector3 start)
    {
        const float nearSurface = 3;
        float sea = OceanManager.Instance.GetSeaLevel();
        // Only vehicles whose ground type is Ship are moved; one that merely has an additional
        // ship drive keeps its start. So does a boat more than 3 above the surface: with the sea
        // at 10, a start at 14 stays, and one at 12 or at 4 is adjusted.
        if (groundType != EGroundControlType.Ship || start.Y - sea > nearSurface ||
            vehicleTextData!.ShipControllerParameter.sharedShipBuoyancyData is not { buoyancyForceStrength: > 0 } hull)
        {
            return start;
        }

        // With the sea at 10, an offset of 1.5 and a resting depth of 0.5, the boat starts at 8.
        float afloat = sea - hull.buoyancyCenterToBottomOffset - hull.RestingDepth;
        // Ground matters only when the boat is lowered; when it is raised, the comparison fails
        // first and no line is cast. The line begins one unit above the start, so that ground
        // exactly at the start height is crossed too. If it hits, the boat keeps its start instead
        // of sinking into the ground.
        bool isShallow = afloat < start.Y && Physics.Linecast(start + Vector3.UnitY, start with { Y = afloat }, SceneLayers.NonWaterEnvironmentMasks);
        return isShallow ? start : start with { Y = afloat };
    }

    private void CreateTrackDrive(MultiInputWrapperManageComponent input, bool hasBelts)
    {
        // This drive comes from RecycleClassManager and not from the entity, so it is initialised
        // by hand here and joins the entity only at the end, when wheels, bones and tracks are in
        // place.
        TrackController drive = RecycleClassManager.Get<TrackController>();
        drive.Init(new TrackControllerConfig { initSystem = this });
        vehicleComponents.trackController = drive;
        input.AddMapping(new GroundVehicleInputWrapper(drive));

        VehicleComponentsReferenceManager parts = referenceManager!;
        // The arrays hold the wrappers, not the model's wheels. Whatever moves or turns an entry
        // carries the wheel along as its child.
        drive.rightUpperWheels = [.. parts.RightUpperWheels.Select(CreateWrapper)];
        drive.leftUpperWheels = [.. parts.LeftUpperWheels.Select(CreateWrapper)];
        drive.rightWheels = [.. parts.RightWheels.Select(CreateWrapper)];
        drive.leftWheels = [.. parts.LeftWheels.Select(CreateWrapper)];
        drive.leftTrack = parts.LeftTrack?.Get<MeshRenderer>();
        drive.rightTrack = parts.RightTrack?.Get<MeshRenderer>();
        // Without links the wheels themselves serve as track bones. CreateTracks replaces both
        // arrays with the nodes of the linked tracks.
        drive.leftTrackBones = drive.leftWheels;
        drive.rightTrackBones = drive.rightWheels;
        drive.B_CalculateWheelOrBonePosition = hasBelts;
        if (hasBelts)
            CreateTracks(drive);
        Entity!.Add(drive);
    }

    private void CreateTracks(TrackController drive)
    {
        (drive.leftTrackBones, drive.leftTrackPairs) = CreateTrack(ETrackDirection.Left, drive.leftWheels.Length, drive);
        (drive.rightTrackBones, drive.rightTrackPairs) = CreateTrack(ETrackDirection.Right, drive.rightWheels.Length, drive);
        // The links take the place of the simple track meshes, which would otherwise show at the
        // same time. A model may lack either mesh.
        foreach (SceneObject? simple in (SceneObject?[])[referenceManager!.LeftTrack, referenceManager.RightTrack])
        {
            if (simple is not null)
                simple.Active = false;
        }

        // Raises the road wheels along the world's Y axis, so the vehicle should still be upright
        // here. Upper wheels keep their height.
        Vector3 lift = Vector3.UnitY * CurEngineParam.TrackData!.suspensionYOffSet;
        foreach (Transform wheel in (Transform[])[.. drive.leftWheels, .. drive.rightWheels])
            wheel.Position += lift;
    }

    /// <summary>Creates a track with its nodes and links. Returns the nodes, those of the road wheels first.</summary>
    private (Transform[] Nodes, TrackPairRuntimeInfo[] Pairs) CreateTrack(ETrackDirection side, int wheelCount, TrackController drive)
    {
        VehicleTrackData data = CurEngineParam.TrackData!;
        Transform root = Scene.Create("Track", referenceManager!.VehicleDynamics?.Transform ?? InstanceMesh!.Transform).Transform;
        Vector3[] places;
        // Track nodes carry a position for each side, so the root stays where it was created.
        // RelativeBones are one set for both sides; there the root moves to the centre of its side
        // instead.
        if (data.trackNodes.Count > 0)
        {
            places = [.. data.trackNodes.Select(node => side == ETrackDirection.Left ? node.leftNode : node.rightNode)];
        }
        else
        {
            places = data.RelativeBones;
            root.LocalPosition = data.GetTrackCenter(side);
        }

        // The nodes keep the order of the data, because springs and pairs refer to them by number.
        Transform[] nodes = [.. places.Select(point =>
        {
            Transform node = Scene.Create("Node", root).Transform;
            node.LocalPosition = point;
            return node;
        })];

        SplineTrackComponent track = Entity!.Add<SplineTrackComponent, SplineTrackComponentConfig>(new()
        {
            Root = root,
            Controller = drive,
            Knot = data.GetTrackKnot(side),
            MeshList = LinksOf(data, side),
            TrackPoints = nodes,
            Distance = data.TrackDistance,
            IsLeft = side == ETrackDirection.Left,
            WheelCount = wheelCount,
            TrackScale = data.trackScale
        });
        vehicleComponents.tracksControllers.Add(track);
        AddSprings(nodes, data.SpringNode);
        return (nodes, PairsOf(nodes, data.PairNodes));
    }

    /// <summary>
    /// The fallback to TrackLink relies on HasBeltsOfLinks, which refuses linked tracks when
    /// neither the data nor the model has a link.
    /// </summary>
    private List<SceneObject>? LinksOf(VehicleTrackData data, ETrackDirection side) =>
        data.useTrackMeshList ? data.GetTrackMeshes(side) : [data.GetTrackMesh(side) ?? referenceManager!.TrackLink!];

    /// <summary>Shades links like the hull or like scenery, if the settings want it. The templates of the links are shared and stay unchanged.</summary>
    private Task AsyncApplyTrackMaterial()
    {
        // Tracks exist only if there is track data, so this early return also protects the use of
        // TrackData below.
        ChainRenderer[] links = [.. vehicleComponents.tracksControllers.SelectMany(static track => track.Renderers)];
        if (links.Length == 0)
            return Task.CompletedTask;

        // Collected from the link templates, inactive children included, and passed on as
        // exceptions to the new shading.
        var exceptions = new List<CoreRPMatComponent>();
        foreach (SceneObject link in Enum.GetValues<ETrackDirection>().SelectMany(side => LinksOf(CurEngineParam.TrackData!, side) ?? []))
            link.Collect(exceptions, inactive: true);
        return CommonDataManager.Instance.GetRPNGraphic().trackQuality switch
        {
            ELevelLessOption.middle => ApplySRPLitMat(exceptions, links, isSmoothness: false),
            ELevelLessOption.high => ApplySRPMat(exceptions, links, isSmoothness: false, _ownedMaterials),
            _ => Task.CompletedTask
        };
    }

    private void AddSprings(Transform[] nodes, int[] swinging)
    {
        TrackSpringGroup group = Entity!.Add<TrackSpringGroup>();
        foreach (int number in swinging)
        {
            // Numbers count from 1, as in the pairs. With 8 nodes, 8 means index 7, while 0 and 9
            // are skipped.
            if (number < 1 || number > nodes.Length)
                continue;

            group.AddChild<TrackSpring, TrackSpringConfig>(new() { TargetGo = nodes[number - 1].Object, ConnectedBody = vehicleComponents.rigidbody });
        }
    }

    /// <summary>Converts pairs of node numbers, which count from 1 in content files. Pairs with missing nodes are skipped.</summary>
    private static TrackPairRuntimeInfo[] PairsOf(Transform[] nodes, PairNode[] pairs)
    {
        bool Exists(int number) => number >= 1 && number <= nodes.Length;
        return [.. pairs.Where(pair => Exists(pair.baseNode) && Exists(pair.connectNode)).Select(pair =>
        {
            Transform from = nodes[pair.baseNode - 1], to = nodes[pair.connectNode - 1];
            // Measured in the axes of the base node, so the direction stays valid when the vehicle
            // turns. For unrotated nodes 0.5 apart along Z, the distance is 0.5 and the direction
            // (0, 0, 1). Nodes at the same place get a zero direction, as dividing by their
            // distance would give NaN.
            Vector3 offset = from.DirectionToLocal(to.Position - from.Position);
            float distance = offset.Length();
            return new TrackPairRuntimeInfo
            {
                baseNodeIndex = pair.baseNode - 1,
                distance = distance,
                localDir = distance > 1e-5f ? offset / distance : Vector3.Zero,
                baseNode = from,
                connectedNode = to
            };
        })];
    }

    /// <summary>Creates an upright parent node for a wheel, whatever the axes of its model: a rotation about X makes the wheel roll.</summary>
    private Transform CreateWrapper(Transform wheel)
    {
        // The wrapper takes its pose before the wheel becomes its child; set afterwards, the pose
        // would move the wheel as well.
        Transform wrapper = Scene.Create(wheel.Object.Name + "_Wrapper", wheel.Parent).Transform;
        wrapper.LocalPosition = wheel.LocalPosition;
        wrapper.LocalScale = wheel.LocalScale;
        wrapper.Rotation = referenceManager!.CenterOfGravity?.Transform.Rotation ?? InstanceMesh!.Transform.Rotation;
        wheel.SetParent(wrapper);
        return wrapper;
    }

    /// <summary>Adds the engine sounds, and the effects of water on a vehicle that cannot swim.</summary>
    private void WireDrives()
    {
        MultiInputWrapperManageComponent drives = vehicleComponents.multiInputWrapper!;
        drives.GetController<TrackController>()?.SetUpEngineSoundModule(GetDefaultTrackSoundData());
        // Looks only at the first drive. If that is no IGroundVehicleController and the parameters
        // name engine sounds, it gets a separate sound module. An empty list does not match.
        if (drives.GetInputWrappers() is [{ controller: not IGroundVehicleController and var legsOrScript }, ..] && CurEngineParam.vehicleEngineSndxSoundData is { } engine)
        {
            Entity!.Add<EngineSndxSoundModule, EngineSndxSoundModuleConfig>(new() { vehicle = this, controller = legsOrScript, soundData = engine });
        }

        // A vehicle with a ship drive, even beside tracks, leaves here and so gets no passive
        // water effects.
        if (drives.GetController<ShipController>() is { } ship)
        {
            ship.SetUpEngineSoundModule(vehicleTextData!.ShipControllerParameter.Engine.engineSoundData);
            return;
        }

        vehicleComponents.passiveWaterInteractComponent = Entity!.Add<PassiveWaterInteractComponent, PassiveWaterInteractConfig>(new() { initSystem = this });
    }

    private VehicleEngineSndxSoundData? GetDefaultTrackSoundData()
    {
        // One invalid sound event is enough to reject the vehicle's own set. The replacement
        // depends on nation and vehicle type, and may be null.
        if (CurEngineParam.vehicleEngineSndxSoundData is { } own && own.IsAllEventReferenceValid())
            return own;

        GameLog.Info(LogModule.Vehicle, $"{VehicleInfo!.GetDisplayName()} has not set Sndx Engine Correctly. Default engine sound is set automatically.");
        return SndxCompatibleManager.Instance.GetEngineSound(CurPlayerStateParam.nationType, CurPlayerStateParam.vehicleType);
    }
}
