/*
 * Builds, wires and takes down the parts that make one soldier work. ArmyInitSystem sets the
 * character and the weapon data, then calls Initialize, which creates the parts in an order where
 * each finds what it needs. The three weapon lists share one slot index, and ToggleTPSWeaponModel
 * uses it to switch model, animations and grip together. Clear undoes what was done to the pooled
 * model, and must run before that model is recycled.
 */
namespace Vantrel.Core.FPS;

/// <summary>The components of one soldier, created in the order of their dependencies.</summary>
public sealed class ArmyComponentContainer : SceneComponent
{
    public ArmyPlayerData playerData { get; private set; } = null!;
    public CharacterController characterController { get; private set; } = null!;

    /// <summary>Data of the weapons, by slot like <see cref="weapons"/> and <see cref="weaponModels"/>.</summary>
    public List<WeaponData> weaponDataList { get; } = [];
    public ArmyWeapon[] weapons { get; private set; } = [];
    public SceneObject[] weaponModels { get; private set; } = [];
    public ArmyCharacterReferences referenceManager { get; private set; } = null!;
    public CharacterMonoComponent character { get; set; } = null!;
    public SceneObject characterObject => character.Object;

    /// <summary>The player's camera; null if it has never followed this soldier.</summary>
    public Camera? playerCamera { get; set; }
    public WeaponPivotController weaponPivotController { get; private set; } = null!;
    public ArmyAnimationController animationController { get; private set; } = null!;
    public ArmyPhysicsController physicsController { get; private set; } = null!;
    public ArmyMovementFSM movementFSM { get; private set; } = null!;
    public ArmyRigIKController rigIKController { get; private set; } = null!;
    public ArmyPawnDriver driver { get; private set; } = null!;

    /// <summary>Called once, when <see cref="character"/> is below this object and <see cref="weaponDataList"/> is not empty.</summary>
    public void Initialize(ArmyInitSystem armyInitSystem, BaseCharacterData characterData, ArmyMovementConfig movementConfig)
    {
        GameEntity entity = armyInitSystem.Entity!;
        Animator animator = character.animator!;
        playerData = Object.Get<ArmyPlayerData>() ?? Object.Add<ArmyPlayerData>();
        playerData.CanControl = true;

        referenceManager = ArmyHitBoxBuilder.Build(animator, characterData, armyInitSystem, Transform);
        // The pivot comes before the weapon models, because CreateWeaponModel hangs them on it.
        weaponPivotController = entity.Add<WeaponPivotController, WeaponPivotControllerConfig>(new() { animator = animator });
        // Built in full before the weapons, since each weapon takes its model from this array by
        // slot.
        weaponModels = [.. weaponDataList.Select(CreateWeaponModel)];
        weapons = [.. weaponDataList.Select((data, slot) => entity.Add<ArmyWeapon, ArmyWeaponConfig>(new()
        {
            initSystem = armyInitSystem,
            fireIndex = slot,
            weaponData = data,
            weaponModel = weaponModels[slot],
            weaponAnimator = animator,
            playerData = playerData
        }))];
        animationController = entity.Add<ArmyAnimationController, ArmyAnimationControllerConfig>(new() { animator = animator });

        // Sets characterController, which the physics controller on the next line receives.
        FitCapsule(characterData);
        physicsController = entity.Add<ArmyPhysicsController, ArmyPhysicsControllerConfig>(new() { characterController = characterController });
        movementFSM = new ArmyMovementFSM();
        movementFSM.Initialize(playerData, physicsController, movementConfig);
        // Needs the animation controller from above. From here on, changes of the movement state
        // reach the animations.
        movementFSM.MoveStateChanged += animationController.OnMoveStateChanged;

        rigIKController = entity.Add<ArmyRigIKController, ArmyRigIKControllerConfig>(
            new() { animator = animator, characterRoot = character.Transform, weaponPivot = weaponPivotController.Pivot });
        // The driver receives the whole container, so it is added after the other components are
        // in place.
        driver = entity.Add<ArmyPawnDriver, ArmyPawnDriverConfig>(new() { container = this });

        foreach (ArmyWeapon weapon in weapons)
        {
            weapon.ApplySlotTransforms();
            weapon.PostInit();
            weapon.SetMagazineHolder(animator.GetBone(HumanBone.LeftHand));
        }

        // Starts with the first weapon in hand. This is why weaponDataList must not be empty.
        ToggleTPSWeaponModel(0);
    }

    /// <summary>Shows only the weapon in this slot, and gives the soldier its animation clips and its grip.</summary>
    public void ToggleTPSWeaponModel(int id)
    {
        // The id must be a valid slot. Any other value hides all the models, and the lookups below
        // then throw.
        for (int slot = 0; slot < weaponModels.Length; slot++)
            weaponModels[slot].Active = slot == id;
        animationController.AssignWeaponAnimations(weaponDataList[id]);
        animationController.ResetAnimParams();
        rigIKController.SetWeaponSlot(weapons[id].slotConfig);
        weaponPivotController.SetWeaponConfig(weapons[id].slotConfig);
    }

    /// <summary>Called when the soldier is removed. Restores his pooled model, which may be used for a tank's commander next.</summary>
    public void Clear()
    {
        // Null if the soldier was removed before Initialize ran.
        referenceManager?.RemoveCapsules();
        // The model is restored only while it still exists and has an animator. The lists below
        // are emptied in either case.
        if (character is { IsLeaving: false, animator: { } animator })
        {
            // The weapons hang on a pivot made for this soldier, so they must not go back to the
            // pool with his model. Some may already be gone.
            foreach (SceneObject model in weaponModels.Where(static model => !model.IsGone))
                model.DestroyNow();
            ArmyBodyFade.Of(characterObject).Set(1);
            animator.Enabled = true;
            // The empty set of clips takes the place of the weapon's clips that
            // ToggleTPSWeaponModel assigned.
            animator.Override(new Dictionary<string, AnimationClip>());
            animator.Object.Get<Humanoid>()?.Rest();
        }

        weaponDataList.Clear();
        (weapons, weaponModels, playerCamera) = ([], [], null);
    }

    private SceneObject CreateWeaponModel(WeaponData data)
    {
        SceneObject model = Scene.Instantiate(data.tpsWeaponPrefab!, parent: weaponPivotController.Pivot);
        model.Transform.SetLocalPose(Vector3.Zero, Turn.Euler(ArmyWeaponSlotConfig.WeaponLocalRotation));

        List<SceneComponent> parts = model.Collect<SceneComponent>(inactive: true);
        // Only prefabs with a CoreRPMatComponent have their materials replaced. Nobody waits for
        // this, so the model may be returned before it is finished.
        if (parts.Exists(static part => part is CoreRPMatComponent))
            BaseInitSystem.ApplySRPLitMat(parts.OfType<CoreRPMatComponent>(), parts, isSmoothness: true).Forget("The materials of a weapon");
        return model;
    }

    private void FitCapsule(BaseCharacterData person)
    {
        Object.Layer = SceneLayers.ArmyRig;
        characterController = Object.Get<CharacterController>()!;
        characterController.Height = person.height;
        characterController.Radius = person.radius;
        // Half the height puts the lower end of the capsule at the object's origin: a height of
        // 1.8 gives a centre at 0.9 and a capsule from 0 to 1.8.
        characterController.Center = new Vector3(0, person.height / 2, 0);

        // Only the capsules of living soldiers meet smoke. The layer of soldiers as a whole does not, since the dead are on it as well.
        characterController.IncludeLayers |= 1 << SceneLayers.SmokeLayer;
        // ArmyInitSystem switched the controller off when it created the object. It is switched on
        // only now that its size fits the person.
        characterController.Enabled = true;
    }
}
