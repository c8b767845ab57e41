/*
 * Lets a soldier stumble through a town for ten simulated minutes and checks after each second
 * that ground lies beneath him and that his body is in no solid thing.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Infantry;

public sealed class SoldierRambleTests
{
    /// <summary>
    /// W stands here twice, so it comes up in 2 of 8 draws and he gets around.
    /// </summary>
    private static readonly Key[] Keys = [Key.W, Key.W, Key.A, Key.D, Key.S, Key.LeftShift, Key.Space, Key.C];

    [Fact]
    public void Ten_minutes_of_random_keys_in_a_town_end_neither_in_a_wall_nor_under_the_ground()
    {
        using var field = new Battlefield();
        field.Enter(new PlainMode(), "old-town");
        ArmyInitSystem soldier = CreateVehicleUtility.CreateArmyPlayer(TestField.Info("brandt"), Troops.GroundNear(Vector3.Zero, 40), Quaternion.Identity);
        field.Game.RunUntil(() => soldier is { IsLoaded: true, Player.View: not null }, atMostSeconds: 20);
        // The fixed seed repeats the same walk, so a failure can be reproduced.
        var dice = new Random(1);
        var solid = new QueryParameters { LayerMask = SceneLayers.NonWaterEnvironmentMasks, Triggers = TriggerMode.Ignore };
        var touched = new Collider[1];
        for (int second = 0; second < 600; second++)
        {
            Key key = Keys[dice.Next(Keys.Length)];
            // A drawn key is let go first. W is then held again each time, another key in one of
            // three draws, so keys can stay down over many seconds.
            field.Game.LetGo(key);
            if (key == Key.W || dice.Next(3) == 0)
                field.Game.Hold(key);
            soldier.View.Tick(new Vector2(dice.Next(-40, 40), 0));

            // Ten frames a second make long movement steps.
            for (int frame = 0; frame < 10; frame++)
                field.Game.Host.StepFrame(0.1f);

            Vector3 feet = soldier.GetPosition();
            Assert.True(soldier.IsAlive && Physics.Linecast(feet + Vector3.UnitY, feet - Vector3.UnitY * 50, SceneLayers.NonWaterEnvironmentMasks), $"Under the ground at {feet}");
            // The capsule reaches from 0.4 to 0.85 m above his feet, so the ground and low steps
            // don't count as walls.
            Assert.True(Physics.OverlapCapsule(feet + Vector3.UnitY * 0.55f, feet + Vector3.UnitY * 0.7f, 0.15f, touched, solid) == 0, $"In {touched[0]?.Object.Name} at {feet}");
        }

        Assert.Empty(field.Game.Errors);
    }
}
