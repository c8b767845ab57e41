using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;
using Replay = Vantrel.Core.GameMainInternalDamageReplayUIComponent;

namespace Vantrel.Tests.Vehicle.Damage;

public sealed class DamageReplayTests : IDisposable
{
    private readonly WeaponFixture _field = new();
    private readonly VehicleInitSystem _player;

    public DamageReplayTests()
    {
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        _player = _field.Player("is3");
    }

    private HeadlessGame Game => _field.Game;
    private static Replay Window => GarageWork.Part<Replay>();
    private static GameMainPanel_UIViewResource View => (GameMainPanel_UIViewResource)GarageWork.Part<GameMainUICtrl>().ViewResource;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void A_piercing_shot_is_shown_with_what_it_has_hit_for_four_seconds_and_in_the_window_alone()
    {
        VehicleInitSystem target = Target(0);
        Shoot(target);
        Game.RunUntil(Replay.IsReplaying.Get, atMostSeconds: 0.1f);
        float began = GameTime.Now;
        IReadOnlyList<InternalModule> modules = target.ModuleManager!.InternalModules;
        int[] harmed = [.. modules.Where(static module => module.Component!.GetModuleState() != InternalModuleState.Good).Select(static module => (int)module.GetIndex())];
        int crew = modules.Count(static module => module.IsCrew && module.Component!.GetModuleState() != InternalModuleState.Destroyed);
        DamageReplayCache copy = Assert.Single(Window.CacheManager.Caches);
        Assert.Equal($"{crew} / 5", View.crewCount.Text);

        Game.Run(0.7f);
        Assert.Empty(copy.outlineModuleState);
        Assert.All(copy.hitBoxes, static plate => Assert.Same(DamageReplayAssetManager.Instance.hitBoxXRayMat, plate.meshRenderer.Material));

        Game.Run(2.9f);
        Assert.True(Game.IsSeen(View.internalReplay));
        Assert.All(copy.hitBoxes, static plate => Assert.Same(DamageReplayAssetManager.Instance.hitBoxFadeXRayMat, plate.meshRenderer.Material));
        Assert.Contains(Shown(), static name => name.StartsWith(DamageReplayVFXController.HoleEffect));
        Assert.NotEmpty(harmed);
        Assert.Equal(harmed.Order(), copy.outlineModuleState.Where(static lit => lit.Value != InternalModuleState.Good).Select(static lit => (int)lit.Key).Order());
        Assert.All(copy.hitBoxes.Concat(copy.internalModules), static shape => Assert.Equal(SceneLayers.InternalReplay, shape.Object.Layer));
        Assert.False(CamManager.Instance.GetGameCamera()!.CullingMask.Has(SceneLayers.InternalReplay));

        DamageReplayWindowVisibility.AddHide(this);
        Assert.Equal((false, true), (Game.IsSeen(View.internalReplay), Replay.IsReplaying.Get()));
        DamageReplayWindowVisibility.RemoveHide(this);

        Game.RunUntil(() => !Game.IsSeen(View.internalReplay), atMostSeconds: 5);
        Assert.InRange(GameTime.Now - began, 4.3f, 4.5f);
        Assert.Empty(Game.Errors);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_hail_of_hits_on_targets_that_go_leaves_nothing_out_of_its_pool(bool leavesTheBattle)
    {
        VehicleInitSystem[] targets = [Target(-20), Target(0), Target(20)];
        for (int shot = 0; shot < 30; shot++)
        {
            Shoot(targets[shot % 3]);
            Game.Run(0.06f);
        }

        Assert.Equal(3, Window.CacheManager.Caches.Count);
        Assert.NotEmpty(Shown());
        Assert.NotEqual(0, Dots());
        Assert.NotEqual(0, Streaks());
        targets[2].ManualDestroy();
        Game.Run(0.5f);
        if (leavesTheBattle)
        {
            GameModeManager.Instance.ExitGameMode();
            Game.GoOnToGarage();
        }

        Game.RunUntil(() => Window.CacheManager.Caches.Count == 0, atMostSeconds: 60);
        Assert.Empty(Shown());
        Game.RunUntil(() => Dots() + Streaks() == 0, atMostSeconds: 2);
        Assert.False(Game.IsSeen(View.internalReplay));
        Assert.Empty(Game.Errors);
    }

    [Theory]
    [InlineData(ModuleKnockdownType.dead_body, true)]
    [InlineData(ModuleKnockdownType.fire_burned, true)]
    [InlineData(ModuleKnockdownType.none, false)]
    public void No_replay_shows_the_verdict_or_the_crew_of_the_one_before(ModuleKnockdownType verdict, bool hasModules)
    {
        VehicleInitSystem first = Target(0), second = Target(20);
        Show(first, ModuleKnockdownType.ammo_shell);
        Assert.Equal((LocalizationManager.Get("DamageShellExploded"), true), (View.damageType.Text, Game.IsSeen(View.crewCount)));

        if (!hasModules)
            second.ModuleManager!.InternalModules.Clear();
        Show(second, verdict);
        Assert.Equal((LocalizationManager.Get("DamageReplay"), hasModules), (View.damageType.Text, Game.IsSeen(View.crewCount)));
    }

    [Fact]
    public void Hits_in_a_row_on_one_target_add_up()
    {
        VehicleInitSystem target = Target(0), other = Target(20);
        InternalModule[] modules = [.. target.ModuleManager!.InternalModules.DistinctBy(static module => module.GetModuleName()).Take(2)];
        Show(target, ModuleKnockdownType.ammo_shell, (modules[0], InternalModuleState.Destroyed));
        Show(target, ModuleKnockdownType.none, (modules[1], InternalModuleState.Slight));
        Show(target, ModuleKnockdownType.none, (modules[0], InternalModuleState.Middle));
        Assert.Equal((2, LocalizationManager.Get("DamageShellExploded")), (Rows(), View.damageType.Text));

        Show(other, ModuleKnockdownType.none);
        Assert.Equal(0, Rows());
        static int Rows() => ((Panel)View.replayTemplate.Parent!).Children.Count(static row => row is TextBlock && UIExtension.IsVisible(row));
    }

    [Fact]
    public void A_unit_that_has_got_more_modules_is_copied_anew()
    {
        VehicleInitSystem target = Target(0);
        List<InternalModule> modules = target.ModuleManager!.InternalModules;
        InternalModule late = modules[0];
        modules.RemoveAt(0);
        Show(target, ModuleKnockdownType.none);
        modules.Insert(0, late);
        Show(target, ModuleKnockdownType.none);

        Assert.Equal(modules.Select(static module => module.GetIndex()), Assert.Single(Window.CacheManager.Caches).internalModules.Select(static copy => copy.GetIndex()));
    }

    [Theory]
    [InlineData(0, new float[] { 900 })]
    [InlineData(4, new float[] { 900, 1400, 2900, 4400 })]
    public void A_shell_flies_its_way_inside_in_two_seconds_or_only_up_to_the_plate_if_it_has_none(float length, float[] times)
    {
        var shot = new InternalModuleDamageInfo { bulletDir = Vector3.UnitZ, isFullPenetration = true };
        shot.AddKernelMovePoint(Vector3.Zero, Vector3.UnitZ * length / 4, length / 4);
        shot.AddKernelMovePoint(Vector3.UnitZ * length / 4, Vector3.UnitZ * length, length);
        Assert.Equal(times, DamageReplayVFXController.BuildKernelPaths(shot).Select(static path => path.EndTime));
    }

    [Fact]
    public void Three_hits_on_a_target_share_a_framing_unless_one_of_them_kills()
    {
        var director = new DamageReplayShotDirector();
        DamageReplayShotPlan[] plans = [.. Enumerable.Range(0, 3).Select(_ => director.Select(1, default))];
        Assert.Single(plans.DistinctBy(static plan => (plan.shot, plan.sideSign)));
        Assert.Equal([0, 6, -12], plans.Select(static plan => plan.settleYaw - DamageReplayShotDirector.GetBasePlan(plan.shot).settleYaw));

        // A newly selected shot begins at its base angle; only repetitions vary the angle.
        foreach ((int target, bool isKill) in ((int, bool)[])[(1, false), (1, true), (2, true)])
        {
            DamageReplayShotPlan plan = director.Select(target, new DamageReplayShotFocus { isKill = isKill });
            Assert.Equal(DamageReplayShotDirector.GetBasePlan(plan.shot).settleYaw, plan.settleYaw);
        }
    }

    /// <summary>The meshes that the replay camera would render.</summary>
    private static IEnumerable<string> Shown() =>
        Scene.Collect<MeshRenderer>().Where(static renderer => renderer is { Object.Layer: SceneLayers.InternalReplay, Mesh: not null }).Select(static renderer => renderer.Object.Name);

    private static int Dots() => ((Panel)View.replayDotTemplate.Parent!).Children.Count(static dot => dot is not TemplateSlot && UIExtension.IsVisible(dot));

    private static int Streaks() => Scene.Collect<FragmentStreakRenderer>().Count;

    /// <summary>Shows a replay of an explosion without a shell.</summary>
    private void Show(VehicleInitSystem target, ModuleKnockdownType verdict, params (InternalModule Module, InternalModuleState State)[] damage)
    {
        var blast = new InternalModuleDamageInfo { hitOwner = target, hitPoint = target.GetPosition(), overpressureRadius = 1, bulletUid = -1001, knockdownType = verdict };
        foreach ((InternalModule module, InternalModuleState state) in damage)
            blast.damageStateDict[(int)module.GetIndex()] = state;
        InternalDamageReplayEvent.Raise(blast, isLocalPlayerKnockDown: false);
        Game.Run(0.1f);
    }

    private VehicleInitSystem Target(float aside)
    {
        VehicleInitSystem target = _field.Bot("panther_g", new Vector3(aside, 0, 60));
        target.IsKeepWreckage = true;
        Game.Run(1);
        return target;
    }

    /// <summary>Fires through the side at the driver's seat.</summary>
    private void Shoot(VehicleInitSystem target)
    {
        BulletData shell = _player.vehicleComponents.mainTankFire!.bulletDataList[0];
        Vector3 at = target.GetPosition() + new Vector3(0, 1.5f, 1.6f);
        _field.Await(_field.Launch(_player, shell, at - Vector3.UnitX * 6, Vector3.UnitX));
    }
}
