/*
 * Lets groups of vehicles fight in a TestField and collects what PoolResetChecker reports about
 * objects in the pools. The test sorts the roster by vehicle type and hands the groups to Fight,
 * which spawns, runs and removes them in portions. The reporter is static, so it is replaced
 * before the field exists and put back at the end, even after a failure.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests;

public sealed class PoolTests
{
    /// <summary>
    /// Upper limit for the units on the field at once; Fight cuts longer lists into portions of
    /// this size.
    /// </summary>
    private const int UnitsOfAFight = 14;

    /// <summary>All units of the game fight, and the player is in turn in a tank, in an aircraft and on foot; then all are removed.</summary>
    [Fact]
    public void Nobody_leaves_anything_in_a_pooled_object()
    {
        // The field is declared inside the try block and is therefore disposed before the finally
        // block restores this reporter, so reports made during the clean-up are collected too.
        Action<string>? before = PoolResetChecker.Reporter;
        var found = new SortedSet<string>();
        PoolResetChecker.Reporter = field => found.Add(field);
        try
        {
            using var field = new TestField();
            GameModeManager.Instance.StartGameMode(new PlainMode());
            VehicleInfo[] all = [.. Roster.All, .. Roster.Aircraft.Concat(Roster.OnFoot).Select(TestField.Info)];
            // The leader is put in front because Fight makes the first unit the player. It occurs
            // again among the units of its type, where it becomes a bot.
            foreach (VehicleInfo leader in ((string[])["t34_85", "mig29", "vogel"]).Select(TestField.Info))
                Fight(field, [leader, .. all.Where(info => info.type == leader.type)]);
        }
        finally
        {
            PoolResetChecker.Reporter = before;
        }

        Assert.Empty(found);
    }

    private static void Fight(TestField field, VehicleInfo[] kinds)
    {
        foreach (VehicleInfo[] some in kinds.Chunk(UnitsOfAFight))
        {
            // The units of one call share a type, so the first one decides the height: aircraft
            // begin in the air, the others just above the ground.
            float height = some[0].type == VehicleInfo.Type.Aviation ? 1000 : 0.3f;
            BaseInitSystem[] units = [.. some.Select((info, place) =>
            {
                // Two rows form, 150 apart, with 15 between neighbours. Place 5 stands at x = 30,
                // z = 150, is turned by half a circle and fights for red.
                var at = new Vector3(place / 2 * 15, height, place % 2 * 150);
                Quaternion towards = Quaternion.CreateFromAxisAngle(Vector3.UnitY, place % 2 * MathF.PI);
                return info == kinds[0] && place == 0
                    ? CreateVehicleUtility.CreatePlayer(info, at, towards)!
                    : CreateVehicleUtility.CreateLocalBot(info, at, towards, place % 2 == 0 ? TeamManager.Team.blue : TeamManager.Team.red, isKeepWreckage: false, isIdle: false)!;
            })];
            // A unit may be destroyed before the others have loaded, so being gone also ends the
            // wait.
            field.Game.RunUntil(() => units.All(static unit => unit.IsLoaded || unit.IsGone), atMostSeconds: 20);
            field.Game.Run(25);
            foreach (BaseInitSystem unit in units.Where(static unit => !unit.IsGone))
                unit.ManualDestroy();
            field.Game.Run(2);
        }
    }
}
