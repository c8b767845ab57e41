/*
 * Assembles a soldier step by step, answers questions about him for the rest of the game, and
 * gives his model back when he is removed. AssembleAsync creates the walking object from a
 * template, and BindAndActivate then loads weapons and model, fills the ArmyComponentContainer,
 * adds the detection box and spawns the pawn. A soldier without a usable weapon or model is
 * refused and destroyed. The token is checked after the loads, so that a removed soldier is not
 * built any further. Most queries go through Container and give null, zero or an empty list while
 * it is missing.
 */
using Vantrel.Core.Interface;

namespace Vantrel.Core.FPS;

/// <summary>The root object of a soldier. It stays where the soldier was spawned; the model that walks is below it.</summary>
[LuaApi]
public sealed class ArmyInitSystem : BaseInitSystem, IPlayerCameraRigProvider
{
    private const string TemplateName = "soliderprefab.prefab", MovementName = "armymovementconfig.asset";

    /// <summary>Margin of his box around the capsule: limbs reach out when he aims, crouches or runs, and shots find him by the box only.</summary>
    private const float LimbReach = 0.5f;

    /// <summary>Distance of the aim point of a soldier in the garage.</summary>
    private const float GarageAimDistance = 20;

    /// <summary>Whether the soldier attacks enemies as a bot. If not, he still patrols and obeys orders.</summary>
    public bool isAttackBot { get; set; } = true;
    public SoliderInfo? soliderInfo { get; set; }

    /// <summary>The soldier's weapons by slot. Unusable weapons are removed.</summary>
    public List<WeaponInfo> weaponInfos { get; set; } = [];

    /// <summary>The soldier's components; null until they are built, and after the soldier was removed.</summary>
    public ArmyComponentContainer? Container { get; private set; }
    public Identity? Identity { get; private set; }
    public SceneObject? instance { get; private set; }

    /// <summary>The soldier's model, which is used again afterwards.</summary>
    public CharacterMonoComponent? character { get; private set; }

    public override bool HasKillFloor => true;

    public void Initialize() => StartAssembly();

    /// <summary>Moves a soldier on show to another position, where he stands upright.</summary>
    internal void StandAt(Vector3 position, Quaternion rotation)
    {
        // Before the container exists there is no rig to aim, so the call does nothing.
        if (Body is not { } body || Container is null)
            return;

        // Only the yaw is kept, so a tilted stand does not tilt the soldier.
        body.SetPose(position, Turn.Euler(0, Turn.Angles(rotation).Y, 0));
        // The aim point is computed from position and direction, so it must be set again after
        // each move.
        AimForward();
    }

    /// <summary>
    /// A pawn in battle knows whether the player controls it at the moment. Without one, as in the
    /// garage, the base class decides.
    /// </summary>
    public override bool IsLocalPlayer() => basePawn is BattleArmyPawn pawn ? pawn.IsPlayerControlled : base.IsLocalPlayer();
    /// <summary>
    /// The walking object and not the anchor, which stays at the spawn point.
    /// </summary>
    public override Transform? Body => instance?.Transform;
    public override Vector3 GetVelocity() => Container?.playerData.Velocity.Get() ?? Vector3.Zero;
    public override Transform? GetBotPoint() => Container?.referenceManager.BotPoint.Transform;
    public override Identity? GetIdentity() => Identity;
    public override IEnumerable<IBaseFireSystem> GetBaseFireSystems() => Container?.weapons ?? [];
    public override Camera? GetMainCamera() => Container?.playerCamera;
    public override BotTaskContainer? GetBotTasks() => Entity?.Get<ArmyBotTaskLogic>()?.GetContainer();

    public GameCameraRig CreatePlayerCameraRig()
    {
        ArmyCameraPlugin plugin = RecycleClassManager.Get<ArmyCameraPlugin>();
        // The container must exist, so a rig can be created only after assembly and before
        // removal.
        plugin.Setup(this, Container!);
        return new GameCameraRig<ArmyCameraPlugin>(this, plugin, new EmptyCameraHudPresenter());
    }

    /// <summary>Takes the soldier's model out, so that it is not destroyed with him and can be used again.</summary>
    public override void PreManualDestroy()
    {
        if (character is { IsLeaving: false } && CharacterManager.IsValid)
            character.Transform.SetParent(CharacterManager.Instance.Transform);
    }

    protected override async Task AssembleAsync(CancellationToken token)
    {
        AssemblyStep = "template";
        SceneObject template = await Load<SceneObject>(TemplateName, token) ?? throw new FileNotFoundException($"No package has '{TemplateName}'.");
        // Removes the slope of the spawn point: a forward of (0, 0.6, 0.8) becomes (0, 0, 0.8),
        // and the soldier stands upright.
        Anchor.Rotation = Turn.Look(Anchor.Forward with { Y = 0 });
        instance = Scene.Instantiate(template, Anchor.Position, Anchor.Rotation, Anchor);
        instance.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        InitEntity(instance.Transform);
        if (instance.Get<CollisionProxy>() is null)
            instance.Add<CollisionProxy>();
        // Stays off while weapons and model load. FitCapsule switches it on once it has the
        // person's height and radius.
        instance.Get<CharacterController>()!.Enabled = false;
        // Every type but LocalPlayer counts as a bot here, also a soldier on show in the garage.
        await BindAndActivate(isBot: InstanceNetType != InstanceNetType.LocalPlayer, token);
    }

    protected override void OnRemoved()
    {
        base.OnRemoved();

        // Pawn and identity are pooled, and may belong to another unit by the next frame.
        (basePawn, Identity) = (null, null);
        if (GameRoot.IsQuitting)
            return;

        // Clear comes before the recycling: it takes weapons, fade and clips off the model while
        // this soldier still holds it.
        Container?.Clear();
        Container = null;
        CharacterManager.Instance.RecycleCharacter(character);
        character = null;
    }

    private static async Task<T?> Load<T>(string name, CancellationToken token) where T : EngineObject
    {
        T? asset = await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<T>(name);
        // The soldier may have been removed during the load. The exception ends the assembly
        // before the asset is used.
        token.ThrowIfCancellationRequested();
        return asset;
    }

    private async Task BindAndActivate(bool isBot, CancellationToken token)
    {
        AssemblyStep = "weapons";
        // Weapons come before the model, so a soldier without any is refused before a character is
        // loaded for him.
        List<WeaponData> weapons = await LoadWeapons(token);
        if (weapons.Count == 0)
        {
            Refuse($"The soldier '{VehicleName}' has no weapon, so he cannot take part");
            // Only the local player is told. For bots and soldiers on show, the log entry is
            // enough.
            if (!isBot)
                GameDialog.ShowToast(LocalizationManager.Get("SoldierHasNoWeapon"), 3000);
            return;
        }

        AssemblyStep = "model";
        ArmyMovementConfig movement = await Load<ArmyMovementConfig>(MovementName, token) ?? throw new FileNotFoundException($"No package has '{MovementName}'.");
        if (!CharacterManager.Instance.TryGetCharacter(soliderInfo?.vrmCharacterGuid ?? "", out BaseCharacterData? person) || !await LoadCharacter(person, token))
        {
            Refuse($"No character available for army {soliderInfo?.vrmCharacterGuid}");
            return;
        }

        AssemblyStep = "parts";
        Container = instance!.Get<ArmyComponentContainer>()!;
        // Initialize reads the character and the weapon data at once, so both are set first.
        Container.character = character!;
        Container.weaponDataList.AddRange(weapons);
        Container.Initialize(this, person, movement);
        if (isBot && !IsGarage(InstanceNetType))
            Entity!.Add<ArmyDynamicVisibleAttachment, ArmyDynamicVisibleAttachmentConfig>(new() { ArmySystem = this });
        if (CanEnableModule())
            ModuleManager = Entity!.Add<VehicleModuleManager, VehicleModuleManagerConfig>(new() { Vehicle = this });
        GenerateArmyAABB(instance.Transform, person.height, person.radius);

        AssemblyStep = "activation";
        // The pawn must exist before SetIdentityOwner below, which reads its defaultHP.
        SpawnPawnAndController(isBot);
        ActivateEntity();
        if (!IsGarage(InstanceNetType))
            SetIdentityOwner(Identity, basePawn!.defaultHP);
        await AnnounceLoadedAsync(token);
    }

    /// <summary>
    /// Fills two lists in step, so that a slot means the same weapon in weaponInfos and in the
    /// container. If the second of three weapons is unusable, the third moves to slot 1.
    /// </summary>
    private async Task<List<WeaponData>> LoadWeapons(CancellationToken token)
    {
        (List<WeaponInfo> usable, List<WeaponData> loaded) = ([], []);
        foreach (WeaponInfo info in weaponInfos)
        {
            WeaponData? data = await Load<WeaponData>(info.GetWeaponDataLoadABName(), token);
            if (data is null || !data.IsUsable())
            {
                GameLog.Error(LogModule.Battle, $"The weapon '{info.GetVehicleName()}' is left behind: its data, bullet, muzzle or fpMiscData is missing");
                continue;
            }

            VehicleVfxWarmup.Warm(data);
            usable.Add(info);
            loaded.Add(data);
        }

        // Replaced only after the loop, so a cancelled load leaves the old list as it was.
        weaponInfos = usable;
        return loaded;
    }

    private async Task<bool> LoadCharacter(BaseCharacterData person, CancellationToken token)
    {
        // Stored in the field before the token is checked, so that OnRemoved can still recycle a
        // model that arrives too late.
        character = await CharacterManager.Instance.AsyncLoadCharacter(person, token, parent: null, enableSpringBone: true);
        token.ThrowIfCancellationRequested();
        // A model without an animator counts as a failure too, since the container needs one.
        // BindAndActivate then refuses the soldier.
        if (character is not { animator: not null })
            return false;

        // Hide the model until it is animated: in the rest pose, its arms are spread.
        character.Transform.SetParent(instance!.Transform, keepWorldPose: false);
        character.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        character.Object.Active = false;
        await character.AsyncRegisterController(new ArmyCharacterAnimationController());
        await FrameBudget.ThrottleAsync(token);
        token.ThrowIfCancellationRequested();
        character.Object.Active = true;
        return true;
    }

    private void GenerateArmyAABB(Transform parent, float height, float radius)
    {
        // With a radius of 0.3 and a height of 1.8, the side is 0.8 and the box reaches from
        // (-0.8, 0, -0.8) to (0.8, 2.3, 0.8). It gets no margin below the feet.
        float side = radius + LimbReach;
        RigidBody box = AddBox("HitBox-AABB", SceneLayers.HitBoxAABBLayer, new Bounds(new Vector3(-side, 0, -side), new Vector3(side, height + LimbReach, side)), parent);
        Entity!.Add<VehicleDetectionComponent, VehicleDetectionComponentConfig>(new() { vehicle = this, collider = box.Object.Get<Collider>() });
    }

    /// <summary>
    /// Needs a finished container, because the target is handed to its IK controller.
    /// </summary>
    private void AimForward() => Container!.rigIKController.SetAimTarget(GetPlayerPosition() + Body!.Forward * GarageAimDistance);

    private void SpawnPawnAndController(bool isBot)
    {
        // A soldier on show gets a plain identity and a garage pawn, but no input and no
        // controller. He only needs a point to aim at.
        if (IsGarage(InstanceNetType))
        {
            Identity = Entity!.Add<Identity>();
            basePawn = Entity.Add<GarageArmyPawn, GarageArmyPawnConfig>(new() { armyInitSystem = this });
            AimForward();
            return;
        }

        Identity = Entity!.Add<Identity, IdentityConfig>(new() { team = OwnerTeam, netType = InstanceNetType, vehicleType = VehicleInfo.Type.Army, initSystem = this });
        IPawn pawn = basePawn = Entity.Add<BattleArmyPawn, BattleArmyPawnConfig>(new() { armyInitSystem = this });
        Entity.Add<ArmyInputComponent>();
        // Comes last, when identity, pawn and input are all on the entity.
        PossessOrSpawnDefault(pawn, isPlayer: !isBot);
    }

    /// <summary>
    /// Logs the reason and removes the soldier. Callers must return right afterwards, because
    /// nothing may be built on him any more.
    /// </summary>
    private void Refuse(string reason)
    {
        GameLog.Error(LogModule.Battle, reason);
        ManualDestroy();
    }
}
