/*
 * Loads a soldier's model into a headless game and lets a test set his weapon, aim and movement
 * directly. The constructor runs the game until the loading tasks complete, then binds the pivot,
 * the animation controller and the rig to one animator. Take must come before anything that reads
 * Data, Slot or Weapon. Aim and Move set targets and parameters, and Play then advances the rig
 * and the animator, so read a pose after Play.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.FPS;
using Vantrel.Engine;

namespace Vantrel.Tests.Infantry.Pose;

/// <summary>A soldier's model with its animator, rig and weapon, but no unit around it: it takes any pose.</summary>
internal sealed class Mannequin
{
    private readonly HeadlessGame _game;
    private readonly WeaponPivotController _pivot = new();

    public Mannequin(HeadlessGame game, string soldier, Vector3 place)
    {
        _game = game;
        Root = Scene.Create("Mannequin").Transform;
        Root.Position = place;
        CharacterManager.Instance.TryGetCharacter(soldier, out BaseCharacterData? data);
        CharacterMonoComponent person = Await(CharacterManager.Instance.AsyncLoadCharacter(data!, CancellationToken.None, Root, enableSpringBone: true))!;
        person.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        Task registered = person.AsyncRegisterController(new ArmyCharacterAnimationController());
        game.RunUntil(() => registered.IsCompleted, atMostSeconds: 30);

        Animator = person.animator!;
        _pivot.Init(new WeaponPivotControllerConfig { animator = Animator });
        Moves.Init(new ArmyAnimationControllerConfig { animator = Animator });
        Rig.Init(new ArmyRigIKControllerConfig { animator = Animator, characterRoot = person.Transform, weaponPivot = _pivot.Pivot });
    }

    public Transform Root { get; }
    public Animator Animator { get; }
    public ArmyAnimationController Moves { get; } = new();
    public ArmyRigIKController Rig { get; } = new();
    public WeaponData Data { get; private set; } = null!;
    public ArmyWeaponSlotConfig Slot { get; private set; } = null!;
    public Transform Weapon { get; private set; } = null!;

    public Transform this[HumanBone bone] => Animator.GetBone(bone)!;

    public Mannequin Take(string weapon)
    {
        // Weapon is still null on the first call. Later calls remove the old prefab first, or two
        // weapons would hang on the pivot.
        Weapon?.Object.DestroyNow();
        Data = Await(SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<WeaponData>($"{weapon}.{WeaponData.GetExtension()}"))!;
        Weapon = Scene.Instantiate(Data.tpsWeaponPrefab!, _pivot.Pivot).Transform;
        Weapon.SetLocalPose(Vector3.Zero, Turn.Euler(ArmyWeaponSlotConfig.WeaponLocalRotation));
        Slot = ArmyWeaponSlotConfig.Resolve(Data.tpSlotConfig);
        Moves.AssignWeaponAnimations(Data);
        Rig.SetWeaponSlot(Slot);
        _pivot.SetWeaponConfig(Slot);
        return this;
    }

    /// <summary>Aims at a point 20 m away, and returns it. A positive pitch looks down.</summary>
    public Vector3 Aim(float pitch, float yaw = 0)
    {
        // The offset is in the root's space, so the target turns with the soldier: pitch and yaw
        // of 0 give the local point (0, 1.4, 20).
        Vector3 target = Root.ToWorld(Vector3.UnitY * 1.4f + Vector3.Transform(Vector3.UnitZ * 20, Turn.Euler(pitch, yaw, 0)));
        Rig.SetAimTarget(target);
        return target;
    }

    /// <param name="velocity">Velocity to the right and forwards.</param>
    public void Move(EArmyMoveState state, Vector2 velocity = default)
    {
        Moves.ApplyMoveState(state);
        Animator.SetFloat(AnimatorProperty.Id(ArmyAnimationController.PARAM_STRAFE), velocity.X);
        Animator.SetFloat(AnimatorProperty.Id(ArmyAnimationController.PARAM_FORWARD), velocity.Y);
        // The rig aims with part of its weight while he runs or slides; other states get the full
        // weight.
        Rig.SetAimWeight(state switch { EArmyMoveState.Run => 0.3f, EArmyMoveState.Slide => 0.8f, _ => 1 }, 0.15f);
    }

    /// <summary>Advances only this soldier's animation.</summary>
    public void Play(float seconds)
    {
        // Splits the time into steps of about 1/60 s, but at least one: 0.4 s gives 24 steps, and
        // 0 s gives a single step of no length, which still updates the rig and the animator.
        int steps = Math.Max(1, (int)(seconds * 60));
        for (int step = 0; step < steps; step++)
        {
            Rig.LateUpdate(seconds / steps);
            Animator.Advance(seconds / steps);
        }
    }

    private T Await<T>(Task<T> task)
    {
        // The game is advanced until the task completes, so GetResult does not block the thread
        // that drives the game.
        _game.RunUntil(() => task.IsCompleted, atMostSeconds: 30);
        return task.GetAwaiter().GetResult();
    }
}
