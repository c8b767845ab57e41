/*
 * Turns a VehicleInfo into a flying or parked aircraft, one step after another. AssembleAsync
 * loads the data and the model, then HandleLoadedModel runs the remaining steps, which hand
 * results to each other through flightTextData, flightComponents and InstanceMesh. Their order
 * matters: the model root is prepared before the body exists, the body and the turret target exist
 * before the weapons that use them, and components are added before the entity is activated. Most
 * branches depend on InstanceNetType, on canSpawnOnAirPort() and on IsBattleFighter, so these must
 * be settled before the assembly starts.
 */
namespace Vantrel.Core;

// The assembly, from parameters and model to a complete aircraft.
public sealed partial class FlightInitSystem
{
    /// <summary>
    /// Replaces the angular drag of the data for battle fighters, which also get no linear drag
    /// from the body.
    /// </summary>
    private const float FighterAngularDrag = 2;

    /// <summary>As a fraction of <see cref="FlightTextData.defaultAirSpeed"/>.</summary>
    private const float StartSpeedShare = 0.8f;

    protected override async Task AssembleAsync(CancellationToken token)
    {
        VehicleInfo info = VehicleInfo ?? throw new InvalidOperationException("nobody has said which aircraft it is");
        Object.Name = $"[Aircraft] {info.GetDisplayName()}";

        AssemblyStep = "numbers";
        // The token is checked right after the wait, so that a cancelled assembly builds nothing
        // from the loaded data.
        FlightTextData? shared = await VehicleTextDataManager.AsyncLoadCommonFlightTextData(info);
        token.ThrowIfCancellationRequested();
        if (shared is null)
        {
            GameLog.Error(LogModule.Vehicle, $"Failed to load Flight Text Data for {info.GetDisplayName()}");
            ManualDestroy();
            return;
        }

        // Later steps write into the data, as CreateSound does when it fills in a bullet sound, so
        // the aircraft works on its own copy instead of the shared object.
        flightTextData = shared.Copy();
        VehicleVfxWarmup.Warm(flightTextData);
        // Without a model the assembly ends here, and neither body nor entity is set up.
        if (await LoadModelAsync(info, token) is { } model)
            await HandleLoadedModel(model, token);
    }

    /// <summary>There must be no waiting between the creation of the body and the activation of the entity: the aircraft would fall.</summary>
    private async Task HandleLoadedModel(SceneObject model, CancellationToken token)
    {
        AssemblyStep = "model root";
        FlightReferenceManager parts = await PrepareModelRoot(model, token);

        AssemblyStep = "core components";
        // The body is stored before CreateFireSystems runs, because each weapon receives
        // flightComponents.rigid as its planeRigid.
        RigidBody body = flightComponents.rigid = AddBody(model);
        FlightSimulation simulation = CreateCoreComponents(parts, body);

        AssemblyStep = "weapons and turrets";
        // Aircraft in the garage get no weapons or turrets, so both lists in flightComponents stay
        // empty for them.
        if (InstanceNetType != InstanceNetType.Garage)
            CreateFireSystems(parts);
        WireArmour(parts.hitBoxes, parts.internalModules);

        AssemblyStep = "activation";
        // The steps up to ActivateEntity only add and configure components. The starting motion is
        // set here too, so that the aircraft already has its speed when it becomes active.
        SpawnPawnAndController();
        AddDecalComponent();
        ApplySpawnMotionState(parts, body, simulation);
        CreateIdentityAndSystems();
        ActivateEntity();
        // Relies on AddDecalComponent above having added the component, and runs once the entity
        // is active.
        Entity!.Get<VehicleDecalComponent>()!.PostInit();
        // The identity is null here unless the aircraft belongs to the local player or a bot.
        SetIdentityOwner(flightComponents.identity, flightTextData!.HP);
        BindLuaBehavior();

        AssemblyStep = "arrival";
        await AnnounceLoadedAsync(token);
    }

    /// <summary>
    /// Checks the model against the data, registers its parts, places it below Anchor and prepares
    /// its materials. It waits for the materials at the end, which is harmless only because AddBody
    /// has not run yet.
    /// </summary>
    private async Task<FlightReferenceManager> PrepareModelRoot(SceneObject model, CancellationToken token)
    {
        // Set before anything below can throw, since OnRemoved destroys the model through this
        // property.
        InstanceMesh = model;
        FlightReferenceManager parts = model.Get<FlightReferenceManager>() ??
            throw new InvalidOperationException("its model does not say which of its parts is what");
        // CreateFireSystems pairs data and model places by index with Zip, which drops a surplus
        // silently, so disagreement has to stop the assembly here.
        if (parts.FindMismatches(flightTextData!).FirstOrDefault() is { } mismatch)
            throw new InvalidOperationException(mismatch);

        flightComponents.referenceManager = parts;
        InitEntity(model.Transform);
        if (model.Get<CollisionProxy>() is null)
            model.Add<CollisionProxy>();
        // With modules disabled, the list is replaced by an empty one, so the bounds below and
        // WireArmour later see only the hit boxes.
        if (!CanEnableModule())
        {
            parts.internalModules.ForEach(static module => module.Object.Active = false);
            parts.internalModules = [];
        }

        GenerateHitBoxAABB(model.Transform, [.. parts.hitBoxes, .. parts.internalModules]);

        // Raise the aircraft now, or it would stand among the tanks of its team while its materials are loaded.
        if (canSpawnOnAirPort())
            FindParkedPose(model);
        else
            Anchor.Position += Vector3.UnitY * flightTextData!.defaultHeight;
        // The model drops its old world pose and takes ParkedPose relative to Anchor. In an air
        // start FindParkedPose has not run, so the pose is still zero and identity, and the height
        // comes from Anchor alone.
        model.Transform.SetParent(Anchor, keepWorldPose: false);
        model.Transform.SetLocalPose(ParkedPose.Position, ParkedPose.Rotation);

        model.Collect(flightComponents.meshRenders, inactive: true);
        // Tests the bit of each renderer's layer against ArmourMask: layer 3 gives 1 << 3 = 8.
        // Renderers on an armour layer keep it, so that rays using that mask still find them; the
        // others move to VehicleRig. The full list stays in meshRenders.
        List<MeshRenderer> seen = flightComponents.meshRenders.FindAll(static renderer => (1 << renderer.Object.Layer & RayUtil.ArmourMask) == 0);
        seen.ForEach(static renderer => renderer.Object.Layer = SceneLayers.VehicleRig);
        await ApplySRPMat(model.Collect<CoreRPMatComponent>(inactive: true), seen, isSmoothness: true, _ownedMaterials);
        token.ThrowIfCancellationRequested();
        return parts;
    }

    private RigidBody AddBody(SceneObject model)
    {
        // Aircraft fly through the walls around a battlefield, which stop all other units.
        model.Collect<Collider>(inactive: true).ForEach(static collider => collider.ExcludeLayers |= 1 << SceneLayers.AirWallLayer);

        // Sets up the body in the callback of Add. Swept detection keeps a fast aircraft from
        // passing through thin colliders between two physics steps.
        return model.Add<RigidBody>(body =>
        {
            body.Mass = flightTextData!.mass;
            body.Detection = CollisionDetection.Swept;
            (body.Drag, body.AngularDrag) = IsBattleFighter ? (0, FighterAngularDrag) : (flightTextData.drag, flightTextData.angularDrag);
            // Other aircraft take their drag from the data, and their inertia and centre of mass
            // are not set here.
            if (!IsBattleFighter)
                return;

            // The same inertia about all three axes, in proportion to the mass, so that a given
            // torque per unit of mass turns light and heavy fighters equally fast.
            body.InertiaTensor = new Vector3(FlightAutopilot.InertiaPerMass * body.Mass);
            body.CenterOfMass = Vector3.Zero;
        });
    }

    /// <summary>
    /// Must run before CreateFireSystems, because CreateTurret hands the turretTarget made here to
    /// each turret. The target hangs below Anchor, not below the model. Engines count as running
    /// only for an air start.
    /// </summary>
    private FlightSimulation CreateCoreComponents(FlightReferenceManager parts, RigidBody body)
    {
        flightComponents.turretTarget = Scene.Create("TurretTarget", Anchor).Transform;
        flightComponents.turretTarget.LocalPosition = Vector3.UnitZ * TurretRestDistance;

        return flightComponents.flightSimulation = Entity!.Add<FlightSimulation, FlightSimulationConfig>(new()
        {
            flightInitSystem = this,
            planeRigid = body,
            textData = flightTextData,
            maxKnot = flightTextData!.maxKnot,
            referenceManager = parts,
            dynamicReferenceManager = parts.dynamicReferenceManager,
            flightAeroType = flightAeroType,
            isEngineRunning = !canSpawnOnAirPort()
        });
    }

    /// <summary>
    /// The garage gets a pawn for display and returns early, without control input or radar keys.
    /// In battle the pawn is stored in basePawn before it is possessed, since IsLocalPlayer asks
    /// that field.
    /// </summary>
    private void SpawnPawnAndController()
    {
        if (InstanceNetType == InstanceNetType.Garage)
        {
            basePawn = flightComponents.BasePawn = Entity!.Add<FlightGarageState, GarageFlightPawnConfig>(new() { flightInitSystem = this });
            return;
        }

        BattleFlightPawn pawn = Entity!.Add<BattleFlightPawn, BattleFlightPawnConfig>(
            new() { flightInitSystem = this, vehicleName = VehicleName, hp = flightTextData!.HP });
        basePawn = flightComponents.BasePawn = pawn;
        Entity.Add<FlightControlInputComponent, FlightControlInputComponentConfig>(new() { flightInitSystem = this });
        AddRadarKeys();
        PossessOrSpawnDefault(pawn, InstanceNetType == InstanceNetType.LocalPlayer);
    }

    /// <summary>
    /// On the ground the gear is down, the body gets no speed, and the brake is set only in the
    /// garage. In the air the landing animator plays the flying animation and the aircraft starts
    /// at full throttle.
    /// </summary>
    private void ApplySpawnMotionState(FlightReferenceManager parts, RigidBody body, FlightSimulation simulation)
    {
        if (canSpawnOnAirPort())
        {
            simulation.isGearDown.Set(true);
            simulation.isBrake = InstanceNetType == InstanceNetType.Garage;
            return;
        }

        parts.landingAnimator?.Play(flightTextData!.flyingAnimationName);
        simulation.throttle = 100;
        LaunchIntoAir(body);
    }

    /// <summary>
    /// Flies along the nose at a share of the default speed: a defaultAirSpeed of 100 gives 80.
    /// SetLocked calls this again on release, which replaces whatever velocity the body had.
    /// </summary>
    private void LaunchIntoAir(RigidBody body) => body.Velocity = body.Transform.Forward * (flightTextData!.defaultAirSpeed * StartSpeedShare);

    private void CreateIdentityAndSystems()
    {
        // Other net types, such as the garage, get no identity, and flightComponents.identity
        // stays null.
        if (InstanceNetType is InstanceNetType.LocalPlayer or InstanceNetType.Bot)
        {
            flightComponents.identity = Entity!.Add<Identity, IdentityConfig>(new()
            {
                team = OwnerTeam,
                netType = InstanceNetType,
                vehicleType = VehicleInfo.Type.Aviation,
                initSystem = this
            });
            if (InstanceNetType == InstanceNetType.LocalPlayer)
                PlayerGameData.playerIdentity = flightComponents.identity;
        }

        // The same condition decided in PrepareModelRoot whether the internal modules were kept,
        // so the manager exists only when there are modules to manage.
        if (CanEnableModule())
            AddModuleManager();
        CreateRadar(flightTextData!.radarData);
    }
}
