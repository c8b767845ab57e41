/*
 * Changes maps through AssetBundleManager.AsyncLoadScene, whose task yields true only if the map
 * was loaded, and steps a headless game until that task completes. One test loads the same map
 * repeatedly, with an overlapping request in each round, and then a map that does not exist. The
 * other breaks a manager while the old map is being released.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Assets;

public sealed class SceneChangeTests
{
    [Fact]
    public async Task The_game_starts_and_maps_follow_each_other()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        Assert.Equal(Roster.Count, Roster.All.Length);
        Assert.Empty(game.Errors);

        var valley = new MapData { mapName = "River Valley", buildInfo = { assetBundleName = "river-valley.client" } };
        (int Bundles, int Handles)? afterFirst = null;
        for (int i = 0; i < 3; i++)
        {
            // The second request comes while the first is running and is turned down with false;
            // it must not disturb the first. The loading panel has to be up before any time has
            // passed.
            Task<bool> first = AssetBundleManager.AsyncLoadScene(valley), second = AssetBundleManager.AsyncLoadScene(valley);
            Assert.True(UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOADING_PANEL));
            game.RunUntil(() => first.IsCompleted, atMostSeconds: 20);
            Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOADING_PANEL));
            Assert.True(await first);
            Assert.False(await second);
            Assert.NotNull(Scene.Find("Res"));

            // The first map replaces what the start screen had loaded; from then on no count may grow.
            (int, int) loaded = (AssetSys.Scheduler!.LoadedBundles, AssetSys.Metrics!.ActiveAssetHandles);
            // In the first round ??= stores the counts and compares them with themselves; rounds
            // two and three are held against that value, so a leaked bundle or handle shows up as
            // a difference.
            Assert.Equal(afterFirst ??= loaded, loaded);
        }

        // A missing map leaves the old one in place.
        Task<bool> lost = AssetBundleManager.AsyncLoadScene(new MapData { mapName = "Atlantis", buildInfo = { assetBundleName = "atlantis.client" } });
        game.RunUntil(() => lost.IsCompleted, atMostSeconds: 20);
        // A failed load ends with false and not with an exception, and it must also leave the
        // loading state.
        Assert.False(await lost);
        Assert.False(AssetBundleManager.IsLoadingScene);
        Assert.NotNull(Scene.Find("Res"));
        Assert.Contains(game.Errors, error => error.StartsWith("Scene load failed for Atlantis"));
    }

    [Fact]
    public async Task A_manager_that_fails_to_let_go_of_the_old_map_keeps_neither_the_others_nor_the_new_map_back()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        SimpleResourceManager resources = SimpleResourceManager.Instance;
        // Without its instance, whatever uses this manager during the release throws. The instance
        // is put back as soon as the error is reported, because the new map and the shutdown need
        // it again.
        SimpleResourceManager.Instance = null!;
        Task<bool> loading = AssetBundleManager.AsyncLoadScene(MapDataManager.Instance.GetGarageMap());
        game.RunUntil(() => game.Errors.Count > 0, atMostSeconds: 5);
        SimpleResourceManager.Instance = resources;

        game.RunUntil(() => loading.IsCompleted, atMostSeconds: 20);
        Assert.True(await loading);
        // One failure makes exactly one line, and the load has still succeeded.
        Assert.StartsWith("Releasing the assets of the scene", Assert.Single(game.Errors));
    }
}
