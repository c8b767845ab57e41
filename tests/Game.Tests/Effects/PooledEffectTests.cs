/*
 * Tests the pools behind PoolManager and, on their own, the catalogue with its loading and the
 * plain node pool. The constructor starts a game and waits for the manager. Where a test needs an
 * effect at once, it calls Load first, then creates copies, gives them back and compares counts or
 * states. Dispose compares the number of logged errors with _expectedErrors, so an unexpected
 * error fails a test even when its own checks pass.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Effects;

/// <summary>Tests effects that are created by name: which package provides them, how many copies exist, and when they disappear.</summary>
public sealed class PooledEffectTests : IDisposable
{
    private const string Flash = "MuzzleFire_Large";

    private readonly HeadlessGame _game = HeadlessGame.Start(1);
    private int _expectedErrors;

    public PooledEffectTests()
    {
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        PoolManager.Initialize();
        _game.RunUntil(() => PoolManager.Instance is { isInitialized: true }, atMostSeconds: 5);
    }

    public void Dispose()
    {
        // Errors are copied out before the game goes and compared after it, so a wrong count
        // doesn't keep the game from being disposed.
        string[] errors = [.. _game.Errors];
        _game.Dispose();
        Assert.Equal(_expectedErrors, errors.Length);
    }

    [Fact]
    public void An_effect_is_there_once_its_pack_has_been_loaded_and_spares_wait_behind_it()
    {
        // The first request yields null but starts the loading, which the next line waits for.
        Assert.Null(PoolManager.CreateObject(Flash, Vector3.Zero));
        _game.RunUntil(() => Pool(Flash).IsResolved && !PoolManager.IsPrewarmPending, atMostSeconds: 5);

        SceneObject shown = PoolManager.CreateObject(Flash, new Vector3(1, 2, 3), new Vector3(0, 90, 0))!;
        _game.RunUntil(() => !PoolManager.IsPrewarmPending, atMostSeconds: 5);
        Assert.True(shown.ActiveInTree);
        Assert.Equal(new Vector3(1, 2, 3), shown.Transform.Position);
        Assert.InRange(shown.Transform.Forward.X, 0.999f, 1.001f);
        Assert.Equal((1, 3), (Pool(Flash).ActiveCount, Pool(Flash).IdleCount));

        // The effect ends by itself, at most a quarter of a second late.
        float seconds = Pool(Flash).Meta.lifeTime;
        _game.Run(seconds - 0.1f);
        Assert.True(shown.Active);
        // The two runs add up to 0.3 s past the lifetime, just beyond the 0.25 s by which the end
        // may be late.
        _game.Run(0.4f);
        Assert.False(shown.Active);
        Assert.Equal(0, Pool(Flash).ActiveCount);
    }

    [Fact]
    public void Where_the_oldest_may_go_there_are_never_more_than_allowed()
    {
        Load(Flash);
        PoolManager.MaxInstanceCount = 15;
        // The 16th request finds 15 copies out and takes back the oldest, shown[0].
        SceneObject[] shown = [.. Enumerable.Range(0, 16).Select(static i => PoolManager.CreateObject(Flash, new Vector3(i, 0, 0))!)];
        Assert.Equal(15, Pool(Flash).ActiveCount);
        Assert.False(shown[0].Active);
        Assert.All(shown[1..], static effect => Assert.True(effect.Active));

        // Without leave to recycle, the pool goes over the limit instead of refusing, which makes
        // 16 copies.
        PoolManager.CreateObject(Flash, Vector3.Zero, recycleOldest: false);
        Assert.Equal(16, Pool(Flash).ActiveCount);
    }

    [Fact]
    public void What_was_given_back_twice_or_destroyed_by_others_does_no_harm()
    {
        Load("OilFire");
        SceneObject fire = PoolManager.CreateObject("OilFire", Vector3.Zero)!, lost = PoolManager.CreateObject("OilFire", Vector3.Zero)!;
        SceneObject tank = Scene.Create("tank");
        fire.Transform.SetParent(tank.Transform);
        lost.Transform.SetParent(tank.Transform);
        PoolManager.RecycleObject("OilFire", fire);
        int idle = Pool("OilFire").IdleCount;
        // If a second return put the same copy among the idle ones again, two later callers would
        // share it.
        PoolManager.RecycleObject("OilFire", fire);
        Assert.Equal(idle, Pool("OilFire").IdleCount);

        tank.Destroy();
        _game.Run(0.1f);
        PoolManager.RecycleObject("OilFire", lost);
        Assert.Equal(0, Pool("OilFire").ActiveCount);
        // Ten more copies draw on the idle ones, and a destroyed object among them would show up
        // here.
        for (int i = 0; i < 10; i++)
            Assert.True(PoolManager.CreateObject("OilFire", Vector3.Zero, recycleOldest: false)!.Active);
    }

    [Fact]
    public void Low_quality_thins_effects_out_unless_they_forbid_it()
    {
        BaseGraphicSetting settings = CommonDataManager.Instance.GetBaseGraphic();
        Load(Flash);
        Load("OilFire");
        settings.vfxQuality = ELevelOption.low;
        // Quality is applied when a copy is created, so new ones are made for each setting. At low
        // the flash keeps 1 or 2 particles a system, while the fire still has a system with more
        // than 2.
        int[] few = MostOf(Flash), fire = MostOf("OilFire");
        settings.vfxQuality = ELevelOption.high;
        int[] many = MostOf(Flash);
        Assert.All(few, static most => Assert.InRange(most, 1, 2));
        Assert.Contains(many, static most => most > 10);
        Assert.Contains(fire, static most => most > 2);
    }

    [Fact]
    public void A_shell_dressed_for_a_replay_comes_back_as_it_was()
    {
        Load("WeaponProjectile");
        SceneObject shell = PoolManager.CreateObject("WeaponProjectile", Vector3.Zero)!, body = shell.Transform.Find("body")!.Object;
        TrailRenderer streak = shell.GetBelow<TrailRenderer>()!;
        Material usual = streak.Material!;
        // Replay mode changes layer, body and material. Recycling must undo all three, because a
        // later shot may get this same copy.
        shell.Get<PoolItemComponent>()!.SetToBulletReplayMode();
        Assert.Equal((SceneLayers.InternalReplay, false), (streak.Object.Layer, body.Active));
        Assert.NotSame(usual, streak.Material);

        PoolManager.RecycleObject("WeaponProjectile", shell);
        Assert.Equal((SceneLayers.DefaultLayer, true), (streak.Object.Layer, body.Active));
        Assert.Same(usual, streak.Material);
    }

    [Fact]
    public void Every_effect_that_the_game_names_exists_and_shows_something()
    {
        BulletVFX[] shells = [.. GameRoot.GlobalCoreConfig.builtInBulletVfxConfig.bulletVFXWrappers.Select(static wrapper => wrapper.bulletVFX!)];
        string[] named =
        [
            "MuzzleFire_Small", "MuzzleFire_Middle", "MuzzleFire_Large", "Muzzle_Smoke", "DestroyEffect", "ShellExplodeDestroyEffect", "CrewKnockDestroyEffect",
            "BuildingDestroy", "OilFire", "WeaponProjectile", "TrackSlip", "EngineSmoke", "EngineSmokeHaze", "SmokeGrenade",
            "SmokeGrenade-Explode", "SmallSplash-Size-S", "SmallSplash-Size-M", "SmallSplash-Size-B", "BigSplash-Size-S", "BigSplash-Size-M", "BigSplash-Size-B",
            .. shells.SelectMany(static shell => new[] { shell.hitGround, shell.hitArmor, shell.hitArmorRicochet, shell.vtExplode, shell.weaponProjectileEffect, shell.hitWater })
        ];
        // Shells may share effects, hence Distinct. An effect passes if it has a particle system
        // and at least one of them shows a particle within 2 s.
        foreach (string name in named.Distinct())
        {
            Load(name);
            SceneObject effect = PoolManager.CreateObject(name, Vector3.Zero)!;
            List<ParticleSystem> systems = effect.Collect<ParticleSystem>();
            Assert.True(systems.Count > 0, $"{name} is empty");
            _game.RunUntil(() => systems.Exists(static system => system.Count > 0), atMostSeconds: 2, name);
        }
    }

    [Fact]
    public void An_effect_moves_on_to_the_next_pack_that_has_it()
    {
        Transform root = Scene.Create("effects").Transform;
        var catalog = new SpawnCatalog(root);
        var residency = new PoolResourceResidency(catalog, new SpawnPrewarmPump());
        // Both packs promise boom. Broken is registered first and brings nothing, so boom passes
        // to Whole. No other pack has lost, so that name leaves the catalogue.
        var broken = new TestPack("Broken", ["boom", "lost"], brings: []);
        var whole = new TestPack("Whole", ["boom"], brings: ["boom"]);
        catalog.RegisterPack(broken.Proxy);
        catalog.RegisterPack(whole.Proxy);

        Assert.True(catalog.TryGet("boom", out SpawnPool? boom));
        residency.Request(boom);
        _game.RunUntil(() => boom.IsResolved, atMostSeconds: 1);
        Assert.Same(whole.Proxy, boom.Owner);
        Assert.False(catalog.Contains("lost"));
        // The failed pack logs two errors, which Dispose would otherwise count against the test.
        _expectedErrors = 2;

        // Unused for long, the effect may be unloaded, and is loaded again on demand.
        _game.Run(31);
        // 31 s without use are enough for the idle limit, so boom is released and the next request
        // loads Whole a second time.
        residency.ReleaseIdle(PoolManager.PressureIdleSeconds);
        Assert.False(boom.IsResolved);
        residency.Request(boom);
        _game.RunUntil(() => boom.IsResolved, atMostSeconds: 1);
        Assert.Equal(2, whole.Loads);
    }

    [Fact]
    public void Plain_pools_number_their_copies_and_keep_as_many_as_they_are_told()
    {
        SceneObject prototype = Scene.Create("mesh");
        var pool = new SceneNodePool();
        pool.Init(prototype, 3);
        // Four copies from a pool set up with 3 show that it grows on demand and goes on
        // numbering.
        SceneObject[] taken = [.. Enumerable.Range(0, 4).Select(_ => pool.InstantiateObject())];
        Assert.Equal(["mesh-1", "mesh-2", "mesh-3", "mesh-4"], taken.Select(static copy => copy.Name));
        Assert.All(taken, static copy => Assert.True(copy.Active));

        // taken[0] is given back twice, yet the inactive count is 4 and not 5.
        foreach (SceneObject copy in taken.Append(taken[0]))
            pool.DestroyObject(copy);
        Assert.Equal((0, 4), (pool.ActiveCount, pool.InactiveCount));
        Assert.All(taken, static copy => Assert.False(copy.Active));

        // One spare is kept, the last one returned. The others are gone once the game has run on.
        pool.TrimInactive(1);
        _game.Run(0.1f);
        Assert.Equal([true, true, true, false], taken.Select(static copy => copy.IsGone));
    }

    private static SpawnPool Pool(string name) => PoolManager.Catalog!.TryGet(name, out SpawnPool? pool) ? pool : throw new ArgumentException($"There is no effect '{name}'.");

    /// <summary>
    /// The pack must be loaded, as CreateObject gives null before that. A copy is requested on each
    /// call, so the figures reflect the quality setting of the moment.
    /// </summary>
    private static int[] MostOf(string name) =>
        [.. PoolManager.CreateObject(name, Vector3.Zero)!.Collect<ParticleSystem>().Select(static system => system.MaxParticles)];

    /// <summary>
    /// Warm starts the loading, and the wait makes sure that CreateObject then has something to
    /// give.
    /// </summary>
    private void Load(string name)
    {
        PoolManager.Warm(name);
        _game.RunUntil(() => Pool(name).IsResolved, atMostSeconds: 5);
    }

    /// <summary>A pack whose list of effects may differ from its content.</summary>
    private sealed class TestPack : IDynamicResourceSource<PoolResource>
    {
        private readonly string[] _brings;

        /// <summary>
        /// The promised names go into the description, which the catalogue has before loading,
        /// while brings is what LoadAsync delivers.
        /// </summary>
        public TestPack(string name, string[] promises, string[] brings)
        {
            _brings = brings;
            Proxy = new(this, new PoolResourceDescription(Pack(name, promises)));
        }

        public DynamicResourceProxy<PoolResource, PoolResourceDescription> Proxy { get; }
        public int Loads { get; private set; }

        public async Task<IDynamicResourceLease<PoolResource>?> LoadAsync()
        {
            // Waiting a frame keeps the load from completing within the request itself.
            await Frame.Next();
            Loads++;
            return new Lease(Pack("", _brings));
        }

        private static PoolResource Pack(string name, string[] effects) => new()
        {
            identifier = new PoolResourceIdentifierData { displayName = new LocalizedName(name) },
            spawnReses = [.. effects.Select(static effect => new SpawnRes { spawnName = effect, spawnObject = Scene.Create(effect) })]
        };

        private sealed record Lease(PoolResource Asset) : IDynamicResourceLease<PoolResource>
        {
            public void Dispose() { }
        }
    }
}
