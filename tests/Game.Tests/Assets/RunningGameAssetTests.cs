/*
 * Starts a headless game per test, moves its time on by hand with Run, RunUntil or
 * RunUntilCompleted, and then reads what the asset system says about itself. Where counts matter,
 * a test compares them with a state it has checked or noted before acting. The error list of the
 * game is part of the result: it must be empty or contain the line that a deliberate failure
 * causes.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Assets;

/// <summary>Pools, atlases, shaders and low memory in the whole game.</summary>
public sealed class RunningGameAssetTests
{
    [Fact]
    public async Task A_warning_of_low_memory_frees_idle_bundles_and_the_battle_goes_on()
    {
        using var field = new Battlefield();
        HeadlessGame game = field.Game;
        field.Enter(new PlainMode(), "proving-ground");
        OfflineBotBattlePlayer bot = field.Spawn(1, TeamManager.Team.blue, PointManager.Instance.GetTeamAPoints()[0].Transform.Position + Vector3.UnitY);
        (await game.RunUntilCompleted(AssetSys.LoadBundleOnlyAsync("is3_thumbnail.sprite", new LoadOptions { RetentionOverride = Retention.Pinned })))!.Dispose();
        // The bundle loaded above was let go of at once, but its Pinned retention keeps it in
        // memory with no references. The next check makes sure that there is something idle to
        // free, or the test would prove nothing.
        AssetSys.Metrics!.SetEnabled(true);
        Assert.Contains(AssetSys.Metrics.Snapshot(), bundle => bundle.RefCount == 0);

        game.Display.WarnOfLowMemory();
        Assert.DoesNotContain(AssetSys.Metrics.Snapshot(), bundle => bundle.RefCount == 0);
        var levels = new List<MemoryPressureLevel>();
        // The steps add up to 58, 63, 93 and 124 seconds after the warning, so the level is still
        // Critical at 58 and falls by one at each later look.
        foreach (int seconds in (int[])[58, 5, 30, 31])
        {
            game.Run(seconds);
            levels.Add(MemoryPressureManager.Instance.Level);
        }

        Assert.Equal([MemoryPressureLevel.Critical, MemoryPressureLevel.High, MemoryPressureLevel.Elevated, MemoryPressureLevel.Normal], levels);
        Assert.True(bot.IsAlive);
        Assert.Empty(game.Errors);
    }

    [Fact]
    public async Task Pooled_copies_share_one_template_and_go_with_the_map()
    {
        const string Template = "garagecameragroup.prefab";
        using HeadlessGame game = OwnHome.Start();
        game.Run(1);
        BundlePoolManager pool = BundlePoolManager.Instance;
        // The count is taken before the first pool request, as the baseline for the template's
        // handle.
        int handles = AssetSys.Metrics!.ActiveAssetHandles;
        // Two good requests, one whose token is already cancelled and one for an asset that does
        // not exist; the last two must yield invalid tickets and not throw.
        BundlePoolRef[] taken = await game.RunUntilCompleted(Task.WhenAll(pool.LoadAsset(Template), pool.LoadAsset(Template), pool.LoadAsset(Template, new CancellationToken(true)), pool.LoadAsset("nothing")));
        Assert.Equal([true, true, false, false], taken.Select(ticket => ticket.IsValid()));
        Assert.Equal(handles + 1, AssetSys.Metrics.ActiveAssetHandles);

        pool.ReleaseAsset(taken[0]);
        // The second release must have no effect. If it put the object into the pool twice, the
        // two loads below would both receive the same copy.
        pool.ReleaseAsset(taken[0]);
        Assert.False(taken[0].go!.Active);
        Assert.Same(taken[0].go, (await pool.LoadAsset(Template)).go);
        Assert.NotSame(taken[0].go, (await pool.LoadAsset(Template)).go);

        pool.ClearPool();
        game.Run(0.1f);
        // Clearing also invalidates tickets that are still held and gives back the template's
        // handle, so the count returns to the baseline.
        Assert.Equal((false, false, handles), (taken[0].IsValid(), taken[1].IsValid(), AssetSys.Metrics.ActiveAssetHandles));
        Assert.Contains("Failed to load pool asset nothing", game.Errors);
    }

    [Fact]
    public void An_image_that_comes_before_its_atlas_is_served_and_counted()
    {
        using HeadlessGame game = HeadlessGame.StartAsPlayer(1);
        // Both images ask for their atlas before the login is skipped and the rest of the game has
        // loaded.
        AtlasImage early = Show("emblems/victory"), lost = Show("nowhere/star");
        game.RunUntil(() => early.Atlas is not null, atMostSeconds: 1);
        Assert.Null(lost.Atlas);
        Assert.Contains("Sprite atlas 'nowhere' could not be served; its sprites stay blank", game.Errors);

        VtrEventManager.FastDispatchEvent<LoginSkipEvent>();
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        Assert.Same(early.Atlas, Show("emblems/defeat").Atlas);
        Assert.Contains("  emblems.atlas\n", SpriteAtlasBundleMounter.DescribeStatus());
        // Only the two early images count; "emblems/defeat" finds its atlas already there and adds
        // nothing.
        Assert.Contains("Late-bind requests: 2\n", SpriteAtlasBundleMounter.DescribeStatus());

        AtlasImage Show(string source)
        {
            var image = new AtlasImage { Source = source };
            game.Ui().Open(image, UiBand.Screens, 5);
            game.Run(0.1f);
            return image;
        }
    }

    [Fact]
    public async Task Every_shader_is_compiled_and_named()
    {
        using HeadlessGame game = OwnHome.Start();
        var lines = new List<string>();
        await game.RunUntilCompleted(AssetBundleManager.Instance.CompileShaderVariants(lines.Add));
        Assert.Contains(lines, line => line.EndsWith(") vehiclelit"));
        // The last line must carry its own number as the total, for example "(3/3) " after three
        // lines, so no shader was passed over without a line.
        Assert.StartsWith($"({lines.Count}/{lines.Count}) ", lines[^1]);
        Assert.Empty(game.Errors);
    }
}
