/*
 * Plays the same battle twice, once undisturbed and once under load, and compares where the living
 * units stood after each second. The seed and the mode are the same in both runs, so a difference
 * means that loading or thread timing has reached the simulation.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.LongRuns;

public sealed class SameBattleTests
{
    /// <summary>
    /// The positions are compared exactly and in order. A unit that dies a second earlier also
    /// shortens the list.
    /// </summary>
    [Fact]
    public void One_seed_brings_one_battle_also_while_models_load_and_every_processor_is_busy() =>
        Assert.Equal(Play(isDisturbed: false), Play(isDisturbed: true));

    /// <returns>The positions of all living units, second by second.</returns>
    private static List<Vector3> Play(bool isDisturbed)
    {
        using var field = new Battlefield(seed: 4);
        string[] models = Directory.GetFiles(Path.Combine(GamePaths.GameData, ResourceConsts.BUILT_IN_DIR), "*.clientextramesh", SearchOption.AllDirectories);
        field.Game.Fight(new CaptureZoneGameMode());

        var places = new List<Vector3>();
        for (int second = 0; second < 20; second++)
        {
            if (isDisturbed)
            {
                // Not awaited, so loading overlaps with the simulation. The remainder starts over
                // when there are fewer than 20 models.
                new AssetReader { SkipsPixels = true }.ReadAsync(models[second % models.Length]).Forget("Loading a model");
                KeepProcessorsBusy();
            }

            field.Game.Run(1);
            places.AddRange(BattleSteps.Players.Where(static player => player.IsAlive).Select(static player => player.Vehicle!.GetPosition()));
        }

        Assert.Empty(field.Game.Errors);
        return places;
    }

    private static void KeepProcessorsBusy()
    {
        // Background threads do not keep the test process alive.
        for (int i = 0; i < Environment.ProcessorCount; i++)
            new Thread(static () => Thread.SpinWait(500_000)) { IsBackground = true }.Start();
    }
}
