/*
 * Measures the poses of soldiers on a mannequin: where the muzzle points, where the hands are,
 * whether planted feet slide, and which leg animation plays. Stand builds the mannequin, and each
 * test then sets weapon, movement and aim before it plays some time and reads the bones. CheckAim
 * and CheckSteps do not assert; they add to _problems, so a test that calls them must check that
 * list at its end.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Xunit;
using static Vantrel.Core.FPS.ArmyAnimationController;

namespace Vantrel.Tests.Infantry.Pose;

public sealed class SoldierPoseTests : IDisposable
{
    private readonly TestField _field = new();
    /// <summary>
    /// Gathers failures so that one run names each bad combination instead of stopping at the
    /// first. xUnit creates a new instance for each test case, so the list starts empty.
    /// </summary>
    private readonly List<string> _problems = [];

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Every_soldier_keeps_every_weapon_on_the_target_and_his_left_hand_on_it()
    {
        foreach (string soldier in Roster.Soldiers)
        {
            Mannequin man = Stand(soldier);
            foreach (string weapon in Roster.Weapons)
            {
                man.Take(weapon);
                foreach (EArmyMoveState state in (EArmyMoveState[])[EArmyMoveState.Idle, EArmyMoveState.Crouch])
                {
                    man.Move(state);
                    man.Play(0.4f);
                    // Ten pitches, from 60° up to 75° down.
                    for (float pitch = -60; pitch <= 75; pitch += 15)
                        CheckAim(man, pitch, $"{soldier} with the {weapon}, {state} at {pitch}°");
                }
            }
        }

        Assert.Empty(_problems.Concat(_field.Game.Errors));
    }

    [Fact]
    public void Who_walks_sideways_aims_across_his_way_with_both_hands()
    {
        Mannequin man = Stand("aliev");
        // The legs go straight ahead at 4 m/s while the yaws below turn the aim up to 90° to
        // either side, which puts the walk across the line of fire.
        man.Move(EArmyMoveState.Walk, new Vector2(0, 4));
        foreach (string weapon in Roster.Weapons)
        {
            man.Take(weapon).Play(0.3f);
            foreach (float yaw in (float[])[-90, -45, 45, 90])
                CheckAim(man, 0, $"{weapon} at {yaw}°", yaw);
        }

        Assert.True(_problems.Count == 0, string.Join('\n', _problems));
    }

    [Theory, InlineData("keller"), InlineData("aliev")]
    public void A_planted_foot_stays_where_it_is_in_every_direction(string soldier)
    {
        Mannequin man = Stand(soldier).Take("mp40");
        var speeds = new ArmyMovementConfig();
        CheckSteps(man, EArmyMoveState.Run, new Vector2(0, speeds.runSpeed));
        CheckSteps(man, EArmyMoveState.Walk, new Vector2(0, speeds.forwardSpeed / 2));
        // Sixteen directions clockwise from straight ahead: 0° is forwards, 90° is to the right.
        for (float degrees = 0; degrees < 360; degrees += 22.5f)
        {
            var way = new Vector2(MathF.Sin(degrees * Turn.ToRadians), MathF.Cos(degrees * Turn.ToRadians));
            // The margins of 0.01 absorb rounding. At 90° the cosine comes out slightly below zero
            // and must still count as sideways, and at 45° both parts are equal and take the
            // forward speed. At 112.5° the backward part is large enough for the back speed.
            Vector2 velocity = way * (way.Y < -0.01f ? speeds.backSpeed : MathF.Abs(way.X) > way.Y + 0.01f ? speeds.sideSpeed : speeds.forwardSpeed);
            CheckSteps(man, EArmyMoveState.Walk, velocity);
            CheckSteps(man, EArmyMoveState.Crouch, velocity * speeds.crouchSpeedMult);
        }

        Assert.True(_problems.Count == 0, string.Join('\n', _problems));
    }

    [Fact]
    public void The_hand_is_at_the_magazine_when_that_comes_off_and_when_it_goes_back()
    {
        Mannequin man = Stand("aliev");
        man.Aim(0);
        foreach (string weapon in Roster.Weapons)
        {
            WeaponMainPropertyData numbers = man.Take(weapon).Data.mainPropertyData;
            foreach (float share in (float[])[numbers.magazineDetachTime, numbers.magazineAttachTime])
            {
                // With the weights of the hand IK at 0 and a whole second for the rig to get
                // there, the reload animation alone should place the hand.
                man.Rig.SetHandIKWeights(0, 0);
                man.Rig.LateUpdate(1);
                man.Animator.Play("Reload", LAYER_UPPER_BODY, share);
                // A step of no length poses the bones at exactly this share of the reload; a
                // longer one would move past it.
                man.Play(0);
                // The palm is taken 7 cm and 3 cm from the hand bone, in the canonical axes of the
                // hand, so the offset does not depend on how a model's bones are turned.
                Vector3 palm = man[HumanBone.LeftHand].Position + Vector3.Transform(new Vector3(-0.07f, -0.03f, 0), new HumanoidRestPose(man.Animator).Frame(HumanBone.LeftHand).CanonicalRotation);
                float apart = Vector3.Distance(palm, man.Weapon.Find(man.Slot.magazinePath)!.Position);
                if (apart > 0.05f)
                    _problems.Add($"{weapon} at {share}: {apart:0.000} m");
            }
        }

        Assert.Empty(_problems);
    }

    /// <summary>
    /// The first name is the state 0.05 s after the change, the second the state one second after
    /// another weapon was taken. A fall goes straight to JumpLoop, without JumpStart.
    /// </summary>
    [Theory]
    [InlineData(EArmyMoveState.Walk, EArmyMoveState.Jump, false, "JumpStart", "JumpLoop")]
    [InlineData(EArmyMoveState.Walk, EArmyMoveState.Jump, true, "JumpLoop", "JumpLoop")]
    [InlineData(EArmyMoveState.Jump, EArmyMoveState.Walk, false, "Run", "Run")]
    [InlineData(EArmyMoveState.Jump, EArmyMoveState.Crouch, false, "CrouchIdle", "CrouchIdle")]
    [InlineData(EArmyMoveState.Jump, EArmyMoveState.Slide, false, "SlideStart", "SlideLoop")]
    [InlineData(EArmyMoveState.Slide, EArmyMoveState.Run, false, "Run", "Run")]
    [InlineData(EArmyMoveState.Crouch, EArmyMoveState.Idle, false, "Run", "Run")]
    public void The_legs_follow_the_movement_also_while_another_weapon_is_drawn(EArmyMoveState from, EArmyMoveState to, bool falls, string first, string then)
    {
        Mannequin man = Stand("brandt").Take("mp40");
        man.Moves.OnMoveStateChanged(EArmyMoveState.Idle, from, default);
        // Lets the starting state settle, so that the next change begins from it and not from a
        // blend out of Idle.
        man.Play(1);
        man.Moves.OnMoveStateChanged(from, to, falls ? EMoveTrigger.FallEnter : default);
        man.Play(0.05f);
        Assert.Equal(first, man.Animator.GetState().Name);

        man.Take("tt33").Moves.ResetAnimParams();
        man.Play(1);
        Assert.Equal(then, man.Animator.GetState().Name);
    }

    [Fact]
    public void A_sprint_takes_the_weapon_off_the_target_and_an_unseen_soldier_brings_it_back()
    {
        Mannequin man = Stand("sokolov").Take("svt40");
        man.Aim(0);
        man.Move(EArmyMoveState.Run, new Vector2(0, 6.5f));
        man.Play(1);
        // The weapon must leave the target clearly, by at least 30°, but not swing beyond 80°.
        Assert.InRange(Turn.Between(man.Weapon.Forward, man.Root.Forward), 30, 80);

        man.Move(EArmyMoveState.Idle);
        man.Play(1);
        CheckAim(man, 0, "after the sprint");
        Assert.Empty(_problems);
    }

    /// <summary>Places the soldier far from the origin and turned, as on a map.</summary>
    private Mannequin Stand(string soldier)
    {
        var man = new Mannequin(_field.Game, soldier, new Vector3(300, 20, -400));
        man.Root.Rotation = Turn.Euler(0, 130, 0);
        return man;
    }

    private void CheckAim(Mannequin man, float pitch, string what, float yaw = 0)
    {
        // Only 0.02 s pass between the new target and the measurement, so the rig has a single
        // step to bring the weapon round.
        Vector3 target = man.Aim(pitch, yaw);
        man.Play(0.02f);
        Transform muzzle = man.Weapon.Find(man.Slot.muzzleFlashPath)!;
        float off = Turn.Between(muzzle.Forward, target - muzzle.Position), apart = Vector3.Distance(man[HumanBone.LeftHand].Position, man.Weapon.ToWorld(man.Slot.leftHandTargetOffset));
        // An upside-down weapon could still point at the target, hence the test of the muzzle's up
        // axis.
        if (off > 3 || apart > 0.03f || muzzle.Up.Y < 0)
            _problems.Add($"{what}: the muzzle is {off:0.0}° off, the left hand {apart:0.000} m");
    }

    /// <summary>Checks that the ball of each foot does not slide while it is on the ground.</summary>
    private void CheckSteps(Mannequin man, EArmyMoveState state, Vector2 velocity)
    {
        const float frame = 1 / 120f, onTheGround = 0.012f;
        man.Move(state, velocity);
        man.Aim(0);
        man.Play(0.6f);
        // The offset from ankle to ball is scaled to the model; a hip height of 0.96 gives a size
        // of 1.
        float size = man.Animator.Object.Get<Humanoid>()!.HipHeight / 0.96f, slid = 0;
        foreach (HumanBone bone in (HumanBone[])[HumanBone.LeftFoot, HumanBone.RightFoot])
        {
            HumanoidBoneFrame foot = new HumanoidRestPose(man.Animator).Frame(bone);
            (Vector3? planted, int framesDown) = (null, 0);
            for (int step = 0; step < 120; step++)
            {
                man.Play(frame);
                // The mannequin stays in place, so the way he would have gone is added to the
                // ball's position in the root's space. At 4 m/s that is 3.3 cm a frame, and a
                // planted foot must move back by as much to stay where it is.
                Vector3 ball = man.Root.ToLocal(foot.Bone!.Position + Vector3.Transform(new Vector3(0, -0.08f, 0.13f) * size, foot.CanonicalRotation))
                    + new Vector3(velocity.X, 0, velocity.Y) * (step * frame);
                // Keeps the point of first contact while the ball stays low, and forgets it when
                // the foot lifts, so each footfall is measured from its own start.
                planted = ball.Y < onTheGround ? planted ?? ball : null;
                framesDown += planted is null ? 0 : 1;
                // In the air the distance is 0. The maximum runs over both feet.
                slid = MathF.Max(slid, Vector3.Distance(planted ?? ball, ball));
            }

            // A foot that never came down would show no sliding at all, so it must be down for at
            // least 15 of the 120 frames.
            if (framesDown < 15)
                _problems.Add($"{state} at {velocity}: the {bone} is down for only {framesDown} frames");
        }

        if (slid > 0.1f)
            _problems.Add($"{state} at {velocity}: a foot slides {slid:0.000} m");
    }
}
