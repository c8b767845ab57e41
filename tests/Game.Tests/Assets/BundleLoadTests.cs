/*
 * Tests how BundleLoadScheduler loads, shares, keeps and drops bundles, and how the resource
 * manager, handle groups and metrics build on it. Install turns short descriptions such as "b.txt
 * needs a.txt" into a package and applies it to the registry in which the scheduler looks up
 * names. Loads advance while the game runs, so Load steps the game until its task is done before a
 * test awaits it. The tests then compare the scheduler's counts of bundles, handles and waiting
 * loads.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Assets;

public sealed class BundleLoadTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1, () => { });
    private readonly TestPackages _files = new();
    private readonly PackageRegistry _packages = new();
    private readonly BundleLoadScheduler _scheduler;

    /// <summary>
    /// A field initializer cannot read _packages, so the scheduler is made here, after the registry
    /// and the game exist.
    /// </summary>
    public BundleLoadTests() => _scheduler = new BundleLoadScheduler(_packages);

    public void Dispose()
    {
        // The game goes first, so that errors from its end are forgotten below as well.
        _game.Dispose();

        // Forget these errors: nobody has listened to them, so the next game would receive them.
        ModErrors.Forget();
    }

    /// <summary>
    /// A handle counts as one holder. Retention decides how long a bundle stays after its last
    /// holder has gone: Immediate not at all, the default for half a minute, Pinned until the idle
    /// bundles are flushed.
    /// </summary>
    [Fact]
    public async Task A_bundle_stays_while_somebody_holds_it_and_as_long_as_it_was_promised()
    {
        Install("a.txt", "b.txt needs a.txt", "c.txt");
        IAssetHandle<FileAsset> once = (await Load("b.txt", new LoadOptions { RetentionOverride = Retention.Immediate }))!;
        IAssetHandle<FileAsset> again = (await Load("B.TXT"))!;
        Assert.Same(once.Asset, again.Asset);
        // The two bundles are b.txt and a.txt, which it needs. Names ignore case, so both handles
        // share one asset.
        Assert.Equal(("b.txt of mod", 2, 2), (once.Asset.Text, _scheduler.LoadedBundles, _scheduler.Metrics.ActiveAssetHandles));

        once.Dispose();
        // The second Dispose must do nothing; if it counted, it would take the bundle from the
        // other holder.
        once.Dispose();
        Assert.Equal(2, _scheduler.LoadedBundles);
        again.Dispose();
        // b.txt leaves at once, as its first load asked for, although the second load used the
        // default. a.txt stays as an unused dependency.
        Assert.Equal((1, 0), (_scheduler.LoadedBundles, _scheduler.Metrics.ActiveAssetHandles));

        // The bundle's dependencies are kept for half a minute; the time of paused games counts too.
        GameTime.Scale = 0;
        _game.Run(25);
        (await Load("a.txt"))!.Dispose();
        // Using a.txt again has restarted its wait. Now 54 seconds have passed since b.txt left
        // but 29 since the last use, so it is still there; two more make 31 and it goes.
        _game.Run(29);
        Assert.Equal(1, _scheduler.LoadedBundles);
        _game.Run(2);
        Assert.Equal(0, _scheduler.LoadedBundles);

        (await Load("c.txt", new LoadOptions { RetentionOverride = Retention.Pinned }))!.Dispose();
        _game.Run(60);
        Assert.Equal(1, _scheduler.LoadedBundles);
        // Flushing also drops a pinned bundle if nobody holds it.
        _scheduler.FlushIdle();
        Assert.Equal(0, _scheduler.LoadedBundles);
        // The text can still be read after the handle and the bundle are gone.
        Assert.Equal("b.txt of mod", once.Asset.Text);
    }

    [Fact]
    public async Task A_bundle_comes_after_what_it_needs_also_when_files_say_nonsense()
    {
        // The three files need each other in a circle, c.txt also needs itself and gone.txt does
        // not exist. A load that waited for all its dependencies would never end.
        Install("a.txt needs b.txt", "b.txt needs c.txt, gone.txt", "c.txt needs a.txt, c.txt");
        // Zero is raised to one, as checked below, so loads cannot come to a standstill. One slot
        // also makes the circle hardest to resolve.
        _scheduler.SetMaxConcurrentLoads(0);
        Task<IAssetHandle<FileAsset>?>[] loads = [.. "abc".Select(name => _scheduler.LoadAssetAsync<FileAsset>($"{name}.txt"))];
        _game.RunUntil(() => loads.All(load => load.IsCompleted), atMostSeconds: 1);
        Assert.DoesNotContain(null, await Task.WhenAll(loads));
        Assert.Equal((1, 0, 0), (_scheduler.Options.MaxConcurrentLoads, _scheduler.Metrics.InFlightLoads, _scheduler.Metrics.QueuedLoads));
    }

    [Fact]
    public async Task Failures_are_named_and_the_next_try_may_succeed()
    {
        Install("a.txt");
        string path = _scheduler.GetAssetPath("a.txt");
        byte[] good = File.ReadAllBytes(path);
        // Cutting off the last 30 bytes leaves a file that exists but cannot be loaded, which is
        // reported differently from an unknown name.
        File.WriteAllBytes(path, good[..^30]);
        Assert.Null(await Load("a.txt"));
        Assert.Null(await Load("unknown.txt"));
        Assert.Collection(_game.Errors,
            broken => Assert.StartsWith($"[AssetSystem] LoadBundle failed: a.txt ({path})", broken),
            unknown => Assert.Equal("[AssetSystem] Bundle not found: unknown.txt", unknown));

        File.WriteAllBytes(path, good);
        // The failure was not remembered: the same scheduler reads the repaired file.
        Assert.NotNull(await Load("a.txt"));
        Assert.Equal("", _scheduler.GetAssetPath("unknown.txt"));
    }

    [Fact]
    public async Task Unused_bundles_make_room_the_longest_unused_first()
    {
        Install("a.txt", "b.txt", "c.txt", "d.txt");
        IAssetHandle held = (await Load("d.txt"))!;
        // Released in the order b, a, c, so b.txt has been unused for the longest time and c.txt
        // for the shortest.
        foreach (string name in new[] { "b.txt", "a.txt", "c.txt" })
            (await Load(name))!.Dispose();
        long size = new FileInfo(_scheduler.GetAssetPath("a.txt")).Length;

        // The budget has room for two and a half files. Of the four, b.txt and then a.txt leave,
        // while c.txt and the held d.txt stay.
        _scheduler.SetResidentByteBudget(size * 2 + size / 2);
        Assert.Equal(2, _scheduler.LoadedBundles);
        // With its file gone, c.txt can only come from memory, which proves that it was not the
        // one dropped.
        File.Delete(_scheduler.GetAssetPath("c.txt"));
        Assert.NotNull(await Load("c.txt"));
        Assert.False(held.IsDisposed);
    }

    [Fact]
    public async Task Whole_maps_and_sessions_of_assets_need_no_handles()
    {
        Install("a.txt", "b.txt", "c.txt");
        var resources = new SimpleResourceManager(_scheduler);
        Task<FileAsset?>[] loads = [resources.LoadAssetAsync<FileAsset>("a.txt"), resources.LoadSceneScopedAssetAsync<FileAsset>("b.txt"), resources.LoadSceneScopedAssetAsync<FileAsset>("B.txt"), resources.LoadPersistentAssetAsync<FileAsset>("c.txt")];
        _game.Run(0.2f);
        // a.txt was loaded without a lasting handle and is gone already. The two requests for
        // b.txt share one handle, and c.txt has the other.
        Assert.Equal((2, 2), (_scheduler.LoadedBundles, _scheduler.Metrics.ActiveAssetHandles));
        FileAsset?[] assets = await Task.WhenAll(loads);
        Assert.Same(assets[1], assets[2]);
        Assert.Equal("c.txt of mod", assets[3]!.Text);
        Assert.True(resources.LoadSceneScopedAssetAsync<EngineObject>("b.txt").IsCompleted);

        resources.ClearSceneScoped();
        _scheduler.FlushIdle();
        // Only the persistent c.txt survives the end of the scene and the flush.
        Assert.Equal((1, 1), (_scheduler.LoadedBundles, _scheduler.Metrics.ActiveAssetHandles));

        bool wasCalled = false;
        // A text cannot be instantiated, but the callback must still come, with null, so that the
        // caller does not wait forever.
        resources.Instantiate("a.txt", made => wasCalled = made is null);
        _game.Run(0.1f);
        Assert.True(wasCalled);
    }

    [Fact]
    public async Task Whoever_gives_up_leaves_the_queue_and_takes_nothing_from_the_others()
    {
        Install("a.txt", "b.txt", "c.txt");
        // One slot makes the loads queue, so that some are cancelled while they wait.
        _scheduler.SetMaxConcurrentLoads(1);
        using var patience = new CancellationTokenSource();
        Task<IAssetHandle<FileAsset>?>[] given = [.. "abc".Select(name => _scheduler.LoadAssetAsync<FileAsset>($"{name}.txt", default, patience.Token))];
        // Wants the same bundle as the cancelled load of c.txt but has no token, so it must still
        // succeed.
        Task<IAssetHandle?> shared = _scheduler.LoadBundleOnlyAsync("c.txt");
        patience.Cancel();

        using IAssetHandle? kept = await _game.RunUntilCompleted(shared);
        Assert.All(given, load => Assert.True(load.IsCanceled));
        // RawAsset is null because just the bundle was asked for. The cancelled loads have left no
        // bundle, handle or place in the queue behind.
        Assert.Equal((null, 1, 1, 0, 0), (kept!.RawAsset, _scheduler.LoadedBundles, _scheduler.Metrics.ActiveAssetHandles, _scheduler.Metrics.QueuedLoads, _scheduler.Metrics.InFlightLoads));
        Assert.NotNull(await Load("b.txt"));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public async Task Records_follow_the_bundles_while_somebody_collects_them()
    {
        Install("a.txt", "b.txt needs a.txt");
        AssetSystemMetrics metrics = _scheduler.Metrics;
        var handles = new HandleGroup(dedupByBundleName: true);
        handles.Add(await Load("a.txt"));
        // Records are not collected until they are enabled, although a bundle is loaded.
        Assert.Empty(metrics.Snapshot());

        metrics.SetEnabled(true);
        handles.Add(await Load("b.txt"));
        Assert.True(handles.TryGet("B.TXT", out IAssetHandle? b));
        handles.Add(b.CloneUntyped());
        // a.txt was loaded before the records were enabled and is listed all the same. It counts
        // 2, for its handle and for b.txt; b.txt counts 2, for its handle and the clone.
        Assert.Equal("a.txt 2 , b.txt 2 a.txt", string.Join(", ", metrics.Snapshot().Select(stat => $"{stat.BundleName} {stat.RefCount} {string.Concat(stat.Dependencies)}")));
        // Only the load of b.txt was timed, as a.txt came before the records were enabled.
        Assert.Equal(1, metrics.LoadLatency.TotalCount);

        handles.Dispose();
        // Disposing the group leaves the bundles idle; the warning of low memory then drops them
        // without the usual wait.
        _game.Display.WarnOfLowMemory();
        Assert.Equal((0, 0L, 0), (metrics.ActiveBundles, metrics.TotalBundleBytes, metrics.ActiveAssetHandles));

        metrics.SetEnabled(false);
        foreach (double ms in (double[])[0.3, 3, 5000])
            metrics.LoadLatency.RecordMs(ms);
        // A percentile is the upper bound of the range that a time falls into: 0.3 gives 0.5, 3
        // gives 4, and 5000 lies above the last bound and gives infinity.
        Assert.Equal([0.5, 4, double.PositiveInfinity], new[] { 0, 0.5, 0.99 }.Select(metrics.LoadLatency.Percentile));
    }

    [Fact]
    public async Task A_file_that_never_ends_is_given_up_but_not_for_a_night_asleep()
    {
        Task<int> waiting = new TaskCompletionSource<int>().Task.WithTimeoutAsync();
        // A single frame of ten hours must not use up the timeout. Another 28 seconds do not end
        // the wait either, but it ends within the next 2.
        _game.Host.StepFrame(36_000);
        _game.Run(28);
        Assert.False(waiting.IsCompleted);

        _game.RunUntil(() => waiting.IsCompleted, atMostSeconds: 2);
        await Assert.ThrowsAsync<IOException>(() => waiting);
    }

    [Fact]
    public async Task A_developers_asset_goes_before_that_of_a_package()
    {
        Install("a.txt");
        var own = new FileAsset([]);
        // The developer's entry is spelled "A.txt" and must still answer a request for "a.txt".
        var provider = new BundleDirectLoadAssetProvider { infos = [new() { bundleName = "A.txt", asset = own }] };
        var scheduler = new BundleLoadScheduler(_packages, null, () => provider);
        using IAssetHandle<FileAsset>? borrowed = await _game.RunUntilCompleted(scheduler.LoadAssetAsync<FileAsset>("a.txt"));
        // No bundle was loaded for it, but the handle is counted like others.
        Assert.Equal((own, 0, 1), (borrowed!.Asset, scheduler.LoadedBundles, scheduler.Metrics.ActiveAssetHandles));
    }

    private void Install(params string[] files) =>
        _packages.Apply(PackageResolver.Resolve([_files.Add("mod", TestPackages.Info("mod"), files)]), []);

    private Task<IAssetHandle<FileAsset>?> Load(string name, LoadOptions options = default)
    {
        Task<IAssetHandle<FileAsset>?> load = _scheduler.LoadAssetAsync<FileAsset>(name, options);
        _game.RunUntil(() => load.IsCompleted, atMostSeconds: 1);
        return load;
    }
}
