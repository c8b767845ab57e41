namespace Vantrel.Core;

/// <summary>Fills in the references of a player-built vehicle, which other vehicles have in their models.</summary>
internal sealed class VehicleReferenceBuilder(DIYRuntimeBindingData[] bindings, SceneObject root, VehicleTextData numbers)
{
    private const string StandInName = "StandIn";

    /// <summary>Height of the view above the turret, in metres: from behind, the player must aim past the turret and not at it.</summary>
    private const float ViewAboveRoof = 1.4f;

    /// <summary>Average density of armour with the space inside it, in kilograms per cubic metre. Most parts do not define their weight.</summary>
    private const float ArmourDensity = 1400;

    private readonly PartRoles _parts = new(bindings);
    private readonly VehicleComponentsReferenceManager _manager = root.Get<VehicleComponentsReferenceManager>()!;
    private readonly DIYVehicleComponentsReferenceManager _own = root.Get<DIYVehicleComponentsReferenceManager>()!;

    /// <summary>Turrets whose attachments were assigned to a gun.</summary>
    private readonly HashSet<DIYRuntimeBindingData> _assignedTurrets = [];

    private IEnumerable<DIYBaseReference> References => bindings.Select(static binding => binding.reference!);

    public void Fill(bool isBindComponents)
    {
        // Remove the fallback points of the last assembly, since parts may provide these points now.
        foreach (Transform old in root.Transform.Children.Where(static child => child.Object.Name == StandInName).ToArray())
            old.Object.DestroyNow();

        ListAll();
        BuildLodGroup();
        RigidBody body = _manager.VehiclePhysic = _manager.mainTFAttachedRigdody = root.Get<RigidBody>()!;
        body.Mass = Math.Max(1, numbers.GetMass());
        FindHull();
        FindTurretAndGun();
        if (!isBindComponents)
            return;

        if (_manager.mechAnimatorController is { } legs)
            CarryBy(legs);
        ListWeapons();
        ListTrailers(body);
        ConnectModules();
        RemoveHullRackPenalty();
        _manager.selfExplosionPoints = [.. _parts.Charges.Select(static charge => charge.Reference!.explosionPoint?.Transform ?? charge.Reference.Transform)];
        _own.diyVehicleLuaBehaviors = [.. bindings.Where(static binding => binding.baseData.diyLuaBehaviors.Length > 0)
            .Select(static binding => new DIYVehicleLuaBehavior(binding.instanceObject!, [.. binding.baseData.diyLuaBehaviors]))];
        foreach (DIYRuntimeBindingData binding in bindings)
            binding.hasUnpackPrefab = true;
    }

    private void ListAll()
    {
        _manager.renderers = [.. bindings.Where(static binding => binding.baseData.ShouldRegisterRenderer(binding.rule))
            .SelectMany(static binding => binding.reference!.renderers).Where(static renderer => renderer.Exists())];
        (_parts.Hull.Reference as DIYProceduralTrackReference)?.CollectCreatedRenderers(_manager.renderers);
        _manager.colliders = [.. References.SelectMany(static part => part.colliders).Where(static collider => collider.Exists())];
        _manager.HitBoxs = [.. References.SelectMany(static part => part.HitBoxs).Where(static plate => plate.Exists() && plate.Object.Active)];
        _manager.InternalModules = [.. References.SelectMany(static part => part.InternalModules).Where(static module => module.Exists() && module.Object.Active)];
        _manager.attachments = [.. bindings.SelectMany(AttachmentsSeenOf)];
        _manager.textureRefs = [.. References.SelectMany(static part => part.textureRefs)];
    }

    /// <summary>The attachments of a part, without the lamps of a hidden hull, which would glow in the air.</summary>
    private static IEnumerable<VehicleAttachmentMonoComponent> AttachmentsSeenOf(DIYRuntimeBindingData part) =>
        part.reference!.attachments.Where(place => place.Exists() &&
            (part.baseData is not DIYHullData || DIYHullData.IsHullVisible(part.rule) || place.attachmentSlot.GetAttachment() is not VehicleLightAttachment));

    /// <summary>Builds one LOD group for the whole vehicle. Parts without a coarser LOD keep their last one.</summary>
    private void BuildLodGroup()
    {
        LodGroup[] groups = [.. References.Select(static part => part.Object.Get<LodGroup>()).OfType<LodGroup>()];
        LodGroup whole = root.Get<LodGroup>()!;
        int count = groups.Select(static group => group.Levels.Count).DefaultIfEmpty(0).Max();
        var levels = new List<LodLevel>();
        for (int i = 0; i < count; i++)
        {
            levels.Add(new LodLevel
            {
                Height = groups.Where(group => i < group.Levels.Count).Max(group => group.Levels[i].Height),
                Renderers = [.. groups.Where(static group => group.Levels.Count > 0)
                    .SelectMany(group => group.Levels[Math.Min(i, group.Levels.Count - 1)].Renderers).Where(static renderer => (renderer as EngineObject).Exists())]
            });
        }

        foreach (LodGroup group in groups)
            group.Enabled = false;
        whole.Levels = levels;
    }

    private void FindHull()
    {
        ITrackHullReference? hull = _parts.Hull.Reference;
        _manager.mainBody = (hull?.GetMainBody() ?? CreateFallbackPoint("MainBody", Vector3.Zero)).Transform;
        _manager.VehicleDynamics = hull?.GetVehicleDynamics();
        _manager.LeftTrack = hull?.GetLeftTrack();
        _manager.RightTrack = hull?.GetRightTrack();
        _manager.LeftWheels = [.. hull?.GetLeftWheels() ?? []];
        _manager.RightWheels = [.. hull?.GetRightWheels() ?? []];
        _manager.LeftUpperWheels = [.. hull?.GetLeftUpperWheels() ?? []];
        _manager.RightUpperWheels = [.. hull?.GetRightUpperWheels() ?? []];
        _manager.EngineSmoke = hull?.GetEngineSmoke();
        _manager.EngineSound = hull?.GetEngineSound();
        _manager.CenterOfGravity = hull?.GetCenterOfGravity() ?? CreateFallbackPoint("CenterOfGravity", Vector3.UnitY * 0.5f);
        _manager.BotPoint = hull?.GetBotPoint() ?? CreateFallbackPoint("BotPoint", Vector3.UnitY);
        if (hull is not DIYHullReference finished)
        {
            // Do not use the centre of gravity: it lies so low that the vehicle would drown in any ford.
            _manager.drowningCheckPoints = [_manager.BotPoint];
            return;
        }

        _manager.TrackLink = finished.TrackLink;
        _manager.engineSmokePoints = [.. finished.engineSmokePoints];
        _manager.botPoints = [.. finished.botPoints];
        _manager.mechFireBursts = [.. finished.mechFireBursts];
        _manager.mechLegEndPointList = finished.mechLegEndPointList;
        _manager.mechAnimatorController = finished.mechAnimatorController;
        _manager.propellerPoints = finished.propellerPoints;
        _manager.drowningCheckPoints = finished.drowningCheckPoints;
        _manager.autoEnterShipControllerPoints = finished.autoEnterShipControllerPoints;
        _manager.passiveWaterInteractPoints = finished.passiveWaterInteractPoints;
        _manager.buoyancyComponentList = finished.buoyancyComponentList;
    }

    /// <summary>Lets the legs of a walker move the whole vehicle, and not only their own part.</summary>
    private void CarryBy(MechAnimatorController legs)
    {
        CharacterController own = legs.Object.Get<CharacterController>()!;
        legs.Object.Get<Animator>()!.RootMotionTarget = root.Transform;
        root.Add<CharacterController>(whole =>
        {
            (whole.Center, whole.Radius, whole.Height, whole.SkinWidth) = (own.Center, own.Radius, own.Height, own.SkinWidth);
            (whole.SlopeLimit, whole.StepOffset) = (own.SlopeLimit, own.StepOffset);
        });
        own.Remove();
    }

    /// <summary>Fills in the nodes of the main turret and gun. If the vehicle has none, creates empty nodes.</summary>
    private void FindTurretAndGun()
    {
        DIYTurretReference? turret = _parts.Turret.Reference;
        DIYGunReference? gun = _parts.Gun.Reference;
        SimpleFirePointTransform barrel = gun?.fireTransformList.FirstOrDefault() ?? default;
        SceneObject turretNode = _manager.TurretSceneNode = turret?.turretTransform?.Object ?? turret?.Object ?? CreateFallbackPoint("TurretSceneNode", Vector3.UnitY * 2);
        SceneObject gunNode = _manager.GunSceneNode = turret?.gunTransform?.Object ?? CreateChild(turretNode, "GunSceneNode");
        _manager.GunDymSceneNode = barrel.fireDym?.Object ?? turret?.dymTransform?.Object ?? gunNode;
        _manager.FFPoint = barrel.ffPoint?.Object ?? CreateChild(gunNode, "FFPoint");
        _manager.EffectStart = barrel.fireEffectPoint?.Object ?? _manager.FFPoint;
        _manager.FireForceFeedbackPoint = gun?.FireForceFeedbackPoint ?? _manager.FFPoint;
        _manager.tankFireTransforms = [.. (gun?.fireTransformList ?? []).Skip(1).Select(point => new TankFireTransform
        {
            guid = _parts.Gun.Binding!.rule.ruleGuid,
            ffPoint = point.ffPoint,
            fireEffectPoint = point.fireEffectPoint,
            gunDym = point.fireDym
        })];

        // The camera's point in the model turns with the turret. The view must not turn, so it gets its own point.
        Vector3 view = turret?.MainCameraFollowTarget?.Transform.Position ?? turretNode.Transform.Position + Vector3.UnitY * ViewAboveRoof;
        Vector3 gunner = turret?.MainCameraGunner?.Transform.Position ?? view;
        SceneObject height = CreateFallbackPoint("CameraHeight", root.Transform.ToLocal(view - Vector3.UnitY * ViewAboveRoof));
        _manager.MainCameraFollowTarget = CreateChild(height, "MainCameraFollowTarget", Vector3.UnitY * ViewAboveRoof);
        _manager.MainCameraGunner = CreateFallbackPoint("MainCameraGunner", root.Transform.ToLocal(gunner));
    }

    private void ListWeapons()
    {
        // Clear the GUIDs of guns in the attachments: they may belong to the vehicle for which the model was made.
        foreach (VehicleAttachmentMonoComponent attachment in _manager.attachments)
            (attachment.attachmentSlot.GetAttachment() as IAutoConnectGunGuid)?.SetGunGuid("");
        _own.mainGunAttachments = [.. _parts.Gun.Binding is { } main ? AttachmentsOf(main) : []];
        _own.tankFireInitParamsList.Clear();
        _own.simpleFireGunGuids.Clear();
        foreach (FoundPart<DIYGunData, DIYGunReference> gun in _parts.FurtherGuns)
        {
            SimpleFirePointTransform barrel = gun.Reference!.fireTransformList.FirstOrDefault();
            Transform muzzle = barrel.ffPoint ?? gun.Reference.Transform;
            _own.tankFireInitParamsList.Add(new TankFireConfig
            {
                ffPoint = muzzle,
                fireEffectPoint = barrel.fireEffectPoint ?? muzzle,
                gunDym = barrel.fireDym,
                fireRecoilPoint = gun.Reference.FireForceFeedbackPoint?.Transform ?? muzzle,
                attachedRigidbody = BodyUnder(gun.Binding!),
                tankFireParamProvider = new DIYTankFireParamWrapper(gun.Data!, gun.Binding!.rule),
                attachments = [.. AttachmentsOf(gun.Binding!)]
            });
            _own.simpleFireGunGuids.Add(VehicleDataBuilder.GuidOf(gun.Binding));
            AssignModules(gun.Binding!);
            _manager.tankFireTransforms.AddRange(gun.Reference.fireTransformList.Skip(1).Select(point => new TankFireTransform
            {
                guid = gun.Binding!.rule.ruleGuid,
                ffPoint = point.ffPoint,
                fireEffectPoint = point.fireEffectPoint,
                gunDym = point.fireDym
            }));
        }

        _own.turretInitParamsList.Clear();
        _own.simpleFireTurretGuids.Clear();
        foreach (FoundPart<DIYTurretData, DIYTurretReference> turret in _parts.FurtherTurrets)
        {
            _own.turretInitParamsList.Add(new TurretControllerConfig
            {
                turretTransform = turret.Reference!.turretTransform ?? turret.Reference.Transform,
                gunTransform = turret.Reference.gunTransform ?? CreateChild(turret.Reference.Object, "GunSceneNode").Transform,
                dymTransform = turret.Reference.dymTransform ?? turret.Reference.gunTransform,
                turretParamProvider = new DIYSubTurretParamWrapper(turret.Data!, turret.Binding!.rule),
                modules = turret.Reference.InternalModules
            });
            _own.simpleFireTurretGuids.Add(VehicleDataBuilder.GuidOf(turret.Binding));
            AssignModules(turret.Binding!);
        }

        _own.selfExplosionInitParamsList = [.. _parts.Charges.Select(static charge => new VehicleSelfExplosionConfig
        {
            explosionParam = charge.Data!.explosionParam,
            explosionPoint = charge.Reference!.explosionPoint?.Transform
        })];
    }

    /// <summary>Connects the modules in a further gun or turret by GUID. Otherwise they would affect the main gun and turret.</summary>
    private void AssignModules(DIYRuntimeBindingData weapon)
    {
        DIYRuntimeBindingData? turret = weapon.baseData is DIYTurretData ? weapon : weapon.FindAncestor<DIYTurretData>();
        foreach (InternalModule module in weapon.reference!.InternalModules)
        {
            // A gunner in a turret serves the turret, and also its guns; those are connected later.
            if (weapon.baseData is DIYGunData && module.CanConnectToGun())
                module.chosenModuleGuids.Add(weapon.rule.ruleGuid);
            else if (turret is not null && module.CanConnectToTurret())
                module.chosenModuleGuids.Add(turret.rule.ruleGuid);
        }
    }

    /// <summary>
    /// The attachments of a gun and its turret, such as rounds in the breech and
    /// ports for spent cases. Only the first gun gets those of the turret.
    /// </summary>
    private IEnumerable<VehicleAttachmentMonoComponent> AttachmentsOf(DIYRuntimeBindingData gun) =>
        gun.reference!.attachments.Concat(gun.FindAncestor<DIYTurretData>() is { } turret && _assignedTurrets.Add(turret) ? turret.reference!.attachments : []);

    private void ListTrailers(RigidBody body)
    {
        // Group the parts by the trailer that carries them. Another trailer behind it is not part of the load.
        ILookup<DIYRuntimeBindingData?, DIYRuntimeBindingData> loads = bindings.Where(static part => part.baseData is not DIYTrailerData).ToLookup(static part => part.FindAncestor<DIYTrailerData>());
        _manager.trailerComponetList = [.. _parts.Trailers.Select(trailer =>
        {
            DIYTrailerComponent component = trailer.Binding!.instanceObject!.Add<DIYTrailerComponent>();
            component.Initialize(trailer.Data!, trailer.Binding.rule, trailer.Reference!, BodyUnder(trailer.Binding) ?? body, loads[trailer.Binding].Sum(WeightOf));
            return component;
        })];
    }

    /// <summary>The body of the trailer that carries a part; null if the vehicle itself does.</summary>
    private static RigidBody? BodyUnder(DIYRuntimeBindingData part) => (part.FindAncestor<DIYTrailerData>()?.reference as DIYTrailerReference)?.trailerRigd;

    /// <summary>Estimated weight of a part's armour, in kilograms.</summary>
    private static float WeightOf(DIYRuntimeBindingData part)
    {
        // Measure in the part's own space: the world's bounding box of a barrel at 45° would be far too large.
        Matrix4x4 matrix = part.instanceObject!.Transform.Matrix;
        Matrix4x4.Invert(matrix, out Matrix4x4 toOwn);
        Vector3 size = part.reference!.HitBoxs.Select(static plate => plate.Object.Get<MeshRenderer>()).OfType<MeshRenderer>().Where(static plate => plate.Mesh is not null)
            .Aggregate(Bounds.Empty, (all, plate) => all.Union(plate.Mesh!.Bounds.Transformed(plate.Transform.Matrix * toOwn))).Size;
        return size.X * size.Y * size.Z * MathF.Abs(matrix.GetDeterminant()) * ArmourDensity;
    }

    /// <summary>Connects each gun and turret to the modules in the parts that the player has selected for it.</summary>
    private void ConnectModules()
    {
        var byGuid = new Dictionary<string, DIYRuntimeBindingData>();
        foreach (DIYRuntimeBindingData binding in bindings)
            byGuid.TryAdd(binding.rule.ruleGuid, binding);
        foreach (DIYRuntimeBindingData weapon in bindings)
        {
            if (weapon.baseData is not (DIYGunData or DIYTurretData) || !weapon.rule.GetCustomProperties(out DIYUserCustomizeBaseProperty? values) || values is not IConnectedModulesProperty connected)
                continue;

            foreach (string guid in connected.GetConnectedModules().Distinct())
            {
                foreach (InternalModule module in byGuid.GetValueOrDefault(guid)?.reference?.InternalModules ?? [])
                {
                    if (weapon.baseData is DIYGunData ? module.CanConnectToGun() : module.CanConnectToTurret())
                        module.chosenModuleGuids.Add(weapon.rule.ruleGuid);
                }
            }
        }
    }

    /// <summary>
    /// Ammunition racks in the hull take longer to load from than ready racks in the turret. Removes this delay if a gun has
    /// no ready rack, since its reload time then already assumes the hull's racks. Values set by the player stay.
    /// </summary>
    private void RemoveHullRackPenalty()
    {
        IEnumerable<(InternalModule Module, bool IsSet)> racks = bindings.SelectMany(static part => part.reference!.InternalModules.Select((module, i) =>
            (module, part.baseData.TryGetIsOverrideRack(part.rule, i, out bool isOther) && isOther && part.baseData.TryGetRackInUseReloadTimeCoff(part.rule, i, out _))));

        // Racks without a GUID belong to the main gun.
        foreach (var ofGun in racks.Where(static rack => rack.Module.Object.Active && rack.Module._isAmmoShell).GroupBy(rack => rack.Module.chosenModuleGuids.Find(guid => guid != _parts.Gun.Binding?.rule.ruleGuid)))
        {
            if (ofGun.Any(static rack => rack.Module.isReadyRack))
                continue;

            foreach ((InternalModule rack, _) in ofGun.Where(static rack => !rack.IsSet && rack.Module.customAmmoRackInUseReloadTimeCoff > 0))
                rack.isCustomAmmoRackInUseReloadTimeCoff = false;
        }
    }

    /// <summary>Creates a reference point that belongs to no part.</summary>
    private SceneObject CreateFallbackPoint(string name, Vector3 position) => CreateChild(Scene.Create(StandInName, root.Transform), name, position);

    private static SceneObject CreateChild(SceneObject parent, string name, Vector3 position = default)
    {
        SceneObject node = parent.Transform.Children.FirstOrDefault(child => child.Object.Name == name)?.Object ?? Scene.Create(name, parent.Transform);
        node.Transform.SetLocalPose(position, Quaternion.Identity);
        return node;
    }
}
