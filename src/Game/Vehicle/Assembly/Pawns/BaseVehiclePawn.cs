namespace Vantrel.Core;

/// <summary>A configuration that names the vehicle of a pawn.</summary>
public interface IVehiclePawnConfig
{
    VehicleInitSystem? VehicleInitSystem { get; }
}

/// <summary>Base pawn of ground vehicles and ships, whatever their controller: optics, consumables and death.</summary>
public abstract class BaseVehiclePawn<T> : BasePawn<T>, IVehiclePawn, ISupplyable, IQuarterTickable where T : struct, IVehiclePawnConfig
{
    private const int FIRE_EXTINGUISHER_COUNT = 2;
    private const float FIRE_EXTINGUISHER_INTERVAL = 30;

    /// <summary>Where smoke grenades start, in metres: height above the launcher, and distance along their path.</summary>
    private const float SMOKE_LAUNCH_HEIGHT = 0.8f, SMOKE_LAUNCH_FORWARD = 1.5f;

    /// <summary>Default zoom ranges of sights and binoculars.</summary>
    private static readonly (float, float) PlainSight = (1.9f, 3.5f);
    private static readonly (float, float) GoodSight = (3, 12);

    /// <summary>Minimum zoom, whatever the parameters say: a much smaller one would turn the picture inside out.</summary>
    private const float MinZoom = 0.5f;

    /// <summary>Vehicles of higher ranks have better sights.</summary>
    private const int LastRankWithPlainSight = 7;

    /// <summary>Tints of a wreck that has burnt out, and of others. Darker ones would hide its shape.</summary>
    private static readonly Color BurntShade = new(0.42f, 0.37f, 0.32f), DeadShade = new(0.6f, 0.57f, 0.54f);
    private const float TurretShareOfMass = 1 / 20f;
    private const float MinViewFraction = 0.25f;

    /// <summary>Crew posts that must not stay empty, the most urgent first.</summary>
    private static readonly ECrewType[] NeededCrew = [ECrewType.Reloader, ECrewType.Gunner, ECrewType.Driver];

    private static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor");

    public VehicleInitSystem? vehicleSystem { get; private set; }
    public override BaseInitSystem? InitSystem => vehicleSystem;
    public VehicleConsumeItem SmokeConsumeItem { get; } = new();
    public VehicleConsumeItem FireExtinguisherItem { get; } = new();

    private PlayerStateParameter State => vehicleSystem!.CurPlayerStateParam;

    protected override void OnInit()
    {
        base.OnInit();
        vehicleSystem = Config.VehicleInitSystem;
    }

    public override void OnActivate()
    {
        base.OnActivate();
        SmokeConsumeItem.Initialize(State.smokeEmitProfile.size, State.smokeEmitProfile.smokeInterval);
        FireExtinguisherItem.Initialize(FIRE_EXTINGUISHER_COUNT, FIRE_EXTINGUISHER_INTERVAL);
    }

    /// <summary>The current view range. It never falls below a minimum: a survivor can still look out of a hatch.</summary>
    public int GetViewRange() => (int)MathF.Round(MathF.Max(ViewRangeBuffedCoff.GetBuffValue(State.viewRange), State.viewRange * MinViewFraction));

    public (float min, float max) GetZoomRatio(ECameraZoomType zoomType)
    {
        if (GameDataManager.ZoomRatio == EGameDifficult.Arcade)
            return zoomType == ECameraZoomType.Sight ? (4, 30) : GoodSight;

        ZoomProfileData? profile = ProfileOf(zoomType);
        if (profile is not null)
            return (MathF.Max(profile.minRatio, MinZoom), MathF.Max(profile.maxRatio, MinZoom));
        return zoomType == ECameraZoomType.Sight && vehicleSystem!.VehicleInfo!.GetRank() <= LastRankWithPlainSight ? PlainSight : GoodSight;
    }

    public bool HasThermalVision(ECameraZoomType zoomType) =>
        ProfileOf(zoomType) is { isVisionOverride: true } profile ? profile.isThermalVision : State.hasThermalVision;

    /// <summary>Fires all smoke tubes with one charge, if the rules and the launcher allow it.</summary>
    public void CreateSmoke()
    {
        if (isDestroyed || !GameDataManager.IsSmokeEnabled || !State.isEnableSmoke || !SmokeConsumeItem.TryUse())
            return;

        SmokeEmitProfile launcher = State.smokeEmitProfile;
        if (launcher.launchTubes.Count == 0)
            ThrowSmoke(0, launcher.throwDistance);
        foreach (SmokeLaunchTube tube in launcher.launchTubes)
            ThrowSmoke(tube.angle, tube.distance);
    }

    /// <summary>Puts out all fires on board with one charge.</summary>
    public void UseFireExtinguisher()
    {
        if (vehicleSystem!.VehicleBuffContainer is { } buffs && buffs.GetBuff<VehicleOilFireBuff>() is not null && FireExtinguisherItem.TryUse())
            buffs.IterateBuffs<VehicleOilFireBuff>(fire => buffs.RemoveBuff(fire, interrupted: true));
    }

    /// <summary>
    /// Turns the vehicle into a wreck: stops and darkens it, throws off
    /// the turret if the ammunition exploded, and announces its death.
    /// </summary>
    public override void OnDeadActionCalled(EDeadActionType deadActionType)
    {
        if (isDestroyed)
            return;

        StopDrive();
        if (!vehicleSystem!.IsSpawnedAsWreck)
            ShowEnd(deadActionType);
        if (deadActionType == EDeadActionType.AmmoShellExploded)
            ExplodeTurret();
        Darken(deadActionType is EDeadActionType.Normal or EDeadActionType.AmmoShellExploded ? BurntShade : DeadShade);

        VehicleInitSystem vehicle = vehicleSystem;
        foreach (TankFire gun in vehicle.vehicleComponents.tankfireList)
        {
            gun.ReloadPlugin?.ResetReload();
            gun.SetEnabled(false);
        }

        foreach (TurretController turret in vehicle.vehicleComponents.turretControllerList)
            turret.SetEnabled(false);

        base.OnDeadActionCalled(deadActionType);
        AnnounceDeath();
        SetEnabled(false);
    }

    public virtual bool CanUserControlGun() => true;

    /// <summary>Whether a crewman replaces a dead one automatically.</summary>
    public virtual bool IsAutoSubstituteCrew() => false;

    public void QuarterTick(float interval)
    {
        if (!isDestroyed && IsAutoSubstituteCrew())
            SubstituteCrew();
    }

    public virtual void SupplyAmmunition(SupplyState supplyState, float duration) { }
    public virtual void SupplyHP(SupplyState supplyState, float duration) { }
    public virtual void WaterDrown(SupplyState supplyState, float duration) { }

    public override void OnRecycled()
    {
        base.OnRecycled();
        vehicleSystem = null;
        SmokeConsumeItem.Reset();
        FireExtinguisherItem.Reset();
    }

    /// <param name="angle">In degrees to the right of the turret's direction.</param>
    /// <param name="distance">On level ground.</param>
    private void ThrowSmoke(float angle, float distance)
    {
        VehicleInitSystem vehicle = vehicleSystem!;
        Transform launcher = vehicle.referenceManager?.TurretSceneNode?.Transform ?? vehicle.GetBotPoint()!;
        Vector3 direction = Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, Turn.Angles(launcher.Rotation).Y + angle, 0));
        SmokeAreaManager.Instance.ThrowSmoke(new ThrowSmokeParameter
        {
            Vehicle = vehicle,
            Position = launcher.Position + Vector3.UnitY * SMOKE_LAUNCH_HEIGHT + direction * SMOKE_LAUNCH_FORWARD,
            Direction = direction,
            InheritVelocity = vehicle.GetRigidbody()?.Velocity ?? Vector3.Zero,
            Distance = distance,
            Duration = State.smokeProfile.duration,
            Scale = State.smokeProfile.GetScale()
        });
    }

    /// <summary>Sends a crewman to the first empty post. Only one moves at a time.</summary>
    private void SubstituteCrew()
    {
        VehicleInitSystem vehicle = vehicleSystem!;
        if (vehicle.VehicleBuffContainer!.GetBuff<VehicleModuleCrewSubstituteBuff>() is not null ||
            vehicle.ModuleManager is not { } modules || !modules.TryGetCrewManager(out VehicleModuleCrewManager? crew))
        {
            return;
        }

        IReadOnlyList<InternalModule> all = VehicleModuleUtil.GetModules(vehicle);
        foreach (ECrewType role in NeededCrew)
        {
            if (VehicleModuleUtil.GetWorkingCrewCount(all, role, out int total) > 0 || total == 0)
                continue;

            InternalModule dead = FirstOf(all, role);
            if (crew.GetCandidateCrewList(dead).Length > 0)
                modules.AddSubstituteCrewBuff(dead, ECrewSubstituteType.Substitute);
            return;
        }
    }

    /// <summary>
    /// A method of its own, since the caller checks the roles of many
    /// vehicles four times a second and would allocate a closure for each.
    /// </summary>
    private static InternalModule FirstOf(IReadOnlyList<InternalModule> all, ECrewType role) => all.First(man => man.HasCrewType(role));

    private void ShowEnd(EDeadActionType deadActionType)
    {
        string? effect = deadActionType switch
        {
            EDeadActionType.Normal when State.isCustomExplodeParticle => State.customExplodeParticles.FirstOrDefault(PoolManager.HasObject),
            EDeadActionType.Normal => "DestroyEffect",
            EDeadActionType.AmmoShellExploded => "ShellExplodeDestroyEffect",
            EDeadActionType.CrewKnockdown or EDeadActionType.Abandon => "CrewKnockDestroyEffect",
            _ => null
        };
        if (effect is not null)
            PoolManager.CreateObject(effect, transform!.Position, Turn.Angles(transform.Rotation));

        WaveInteractParameter? wave = deadActionType switch
        {
            EDeadActionType.Normal => new(radius: 3, weight: 8),
            EDeadActionType.AmmoShellExploded => new(radius: 8, weight: 15),
            EDeadActionType.Drown => new(radius: 4, weight: 10),
            _ => null
        };
        if (wave is not null)
            OceanManager.Instance.CreateInteractWave(transform!.Position, wave.Value);
    }

    private void StopDrive()
    {
        // Stop all drives, not only the active one: the wreck of an amphibious vehicle may still drift ashore.
        foreach (BaseVehicleInputWrapper wrapper in vehicleSystem!.vehicleComponents.multiInputWrapper!.GetInputWrappers())
        {
            IVehicleController drive = wrapper.controller;
            drive.vehicleInput!.accelG = 0;
            drive.vehicleInput.steerG = 0;
            drive.vehicleState!.isEngineRunning = false;
            (drive as MechController)?.isDestroyed = true;

            // Update the drive at once, so that its brakes hold before the next physics step.
            (drive as TrackController)?.FixedUpdate(Physics.FixedStep);
        }
    }

    /// <summary>Overrides the colour on this vehicle's renderers, as living vehicles may share some of its materials.</summary>
    private void Darken(Color shade)
    {
        foreach (MeshRenderer renderer in vehicleSystem!.vehicleComponents.renderers.Concat(vehicleSystem.Entity?.Get<VehicleDecalComponent>()?.ItemRenderers ?? []))
        {
            if (renderer.Exists())
                renderer.Overrides.Set(BaseColor, shade);
        }
    }

    /// <summary>Throws off the turret, unless it has no colliders that would stop it on the ground.</summary>
    private void ExplodeTurret()
    {
        if (vehicleSystem!.referenceManager?.TurretSceneNode is not { } turret || !HasSolidParts(turret))
            return;

        RigidBody body = turret.Add<RigidBody>(made =>
        {
            made.Drag = 0.3f;
            made.AngularDrag = 0.5f;
            made.Mass = vehicleSystem.CurEngineParam.Mass * TurretShareOfMass;
        });

        // On a unit spawned as a wreck, the turret only drops beside its hull.
        Vector3 push = Rand.Game.InSphere() * 8 + Vector3.UnitY * (vehicleSystem.IsSpawnedAsWreck ? 4 : 20);
        body.AddForceAtPosition(push, body.Position + Rand.Game.InSphere() * 0.1f, ForceMode.VelocityChange);
    }

    private static bool HasSolidParts(SceneObject turret) =>
        turret.Collect<Collider>().Exists(static collider => collider.Object.Layer == SceneLayers.VehicleRig);

    /// <summary>A gun without a sight of its own uses that of the vehicle's first gun.</summary>
    private ZoomProfileData? ProfileOf(ECameraZoomType zoomType) => zoomType == ECameraZoomType.Sight
        ? vehicleSystem!.vehicleComponents.mainTankFire?.tankFireParam?.zoomProfileData ?? vehicleSystem.vehicleComponents.tankfireList[0].tankFireParam?.zoomProfileData
        : State.binocularZoomProfileData;
}
