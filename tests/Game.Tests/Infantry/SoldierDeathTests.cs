/*
 * Kills soldiers and checks what their bodies do, and that a model can be used again afterwards.
 * Both tests put a target on the drill ground, trigger the death action and run the game until the
 * soldier is gone. The next target then stands at the same place, so waiting for IsGone is part of
 * the order.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Infantry;

public sealed class SoldierDeathTests : IDisposable
{
    /// <summary>
    /// The order matters: the test below takes index 2 as the left hand to measure the forearm.
    /// </summary>
    private static readonly HumanBone[] Joints = [HumanBone.Hips, HumanBone.Head, HumanBone.LeftHand, HumanBone.RightHand, HumanBone.LeftFoot, HumanBone.RightFoot];

    private readonly DrillGround _ground = new();

    public void Dispose() => _ground.Dispose();

    [Theory]
    [InlineData(0)]
    [InlineData(20)]
    public void The_dead_lie_on_the_ground_and_keep_still(float slope)
    {
        // The block is 1 m thick, so its top is at 20.5 when level, and the soldier starts 10 cm
        // above it.
        Transform ground = DrillGround.Block(new Vector3(0, 20, 0), new Vector3(60, 1, 60), slope).Transform;
        foreach (string name in Roster.Soldiers)
        {
            ArmyInitSystem soldier = _ground.Target(new Vector3(0, 20.6f, 0), name: name);
            Transform[] bones = [.. Joints.Select(joint => soldier.character!.GetHumanoidBone(joint)!)];
            float forearm = Vector3.Distance(bones[2].Position, bones[2].Parent!.Position);
            soldier.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
            _ground.Game.Run(2);
            // Measures along the normal of the block and subtracts half its thickness, which gives
            // the height above the surface on a slope too.
            Assert.All(bones, bone => Assert.InRange(Vector3.Dot(bone.Position - ground.Position, ground.Up) - 0.5f, -0.1f, 0.55f));
            // The body may bend at its joints but must not stretch.
            Assert.Equal(forearm, Vector3.Distance(bones[2].Position, bones[2].Parent!.Position), 0.001f);

            _ground.Game.Run(1.5f);
            Vector3[] places = [.. bones.Select(static bone => bone.Position)];
            _ground.Game.Run(0.5f);
            // After 3.5 s the body must have come to rest: no joint may move more than 5 mm in
            // half a second.
            Assert.All(bones.Zip(places), static joint => Assert.InRange(Vector3.Distance(joint.First.Position, joint.Second), 0, 0.005f));
            _ground.Game.RunUntil(() => soldier.IsGone, atMostSeconds: 3);
        }

        Assert.Empty(_ground.Game.Errors);
    }

    [Fact]
    public void A_model_that_has_died_many_times_is_as_new()
    {
        ArmyInitSystem soldier = _ground.Target(default);
        CharacterMonoComponent model = soldier.character!;
        int objects = CountIn<SceneComponent>(model);
        float head = model.GetHumanoidBone(HumanBone.Head)!.Position.Y;
        for (int death = 0; death < 20; death++)
        {
            soldier.Weapon.ModifyBulletCount(-1);
            soldier.Weapon.ForceReload();
            // He dies at a different moment of the reload each time, from 0 to 1.9 s after it
            // began.
            _ground.Game.Run(0.1f * death);
            soldier.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
            _ground.Game.RunUntil(() => soldier.IsGone, atMostSeconds: 6);
            _ground.Game.Run(0.1f);
            Assert.Equal(0, CountIn<Collider>(model));
            soldier = _ground.Target(default);
        }

        // Without this the comparisons below would prove nothing, as a fresh model would pass them
        // as well.
        Assert.Same(model, soldier.character);
        Assert.Equal((11, objects), (CountIn<InternalModule>(model), CountIn<SceneComponent>(model)));
        Assert.Equal(head, model.GetHumanoidBone(HumanBone.Head)!.Position.Y, 0.03f);
        Assert.Empty(_ground.Game.Errors);
    }

    /// <summary>
    /// Inactive objects count too, so parts left behind but switched off are found.
    /// </summary>
    private static int CountIn<T>(CharacterMonoComponent model) where T : SceneComponent => model.Object.Collect<T>(inactive: true).Count;
}
