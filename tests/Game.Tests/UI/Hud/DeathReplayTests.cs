using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>The death replay shows the cause of the death.</summary>
public sealed class DeathReplayTests : IDisposable
{
    private readonly HudField _field = new();
    private readonly VehicleInitSystem _tank, _killer;

    public DeathReplayTests()
    {
        _tank = _field.SpawnPlayer();
        _killer = _field.Spawn("is3", new Vector3(80, 0, 0), TeamManager.GetEnemyTeam());
        _killer.PlayerName = "Varga";
        Game.RunUntil(() => !GodModeUtil.IsGodMode(_tank), atMostSeconds: 30);
    }

    private HeadlessGame Game => _field.Game;
    private DeathReplayPanel_ViewBinding View => Game.View<DeathReplayPanel_ViewBinding>();
    private TankFire Gun => _killer.vehicleComponents.mainTankFire!;
    private static bool IsShown => UDocUIManager.Instance.IsUIShown(UDocUIEnum.DEATH_REPLAY_PANEL);

    public void Dispose() => _field.Dispose();

    [Fact]
    public void A_shell_names_its_shooter_and_shows_where_it_hit_and_what_it_broke()
    {
        BulletData shell = Gun.bulletDataList.OfType<PenetrateBullet>().First();
        PoolManager.Initialize();
        Game.RunUntil(() => PoolManager.CreateObject(shell.bulletVFX!.weaponProjectileEffect, Vector3.Zero) is not null, atMostSeconds: 10);
        InternalModule rack = _tank.referenceManager!.InternalModules.First(static module => module._isAmmoShell);
        FiringRange.Launch(Gun, shell, rack.GetCenterPosition(), -Vector3.UnitX, distance: 20, shot: 1);
        Game.RunUntil(() => IsShown, atMostSeconds: 3);

        Assert.True(Game.IsSeen(View.KillerInfo));
        Assert.Equal(("Varga", _killer.VehicleInfo!.GetDisplayName(), shell.GetBulletName()), (View.NickNameLabel.Text, View.VehicleNameLabel.Text, View.AmmunitionNameLabel.Text));
        Assert.Contains(View.DamagedModuleList.GetLogicalDescendants().OfType<TextBlock>(), name => name.Text == rack.GetModuleName());
        Assert.Equal((true, false), (Game.IsSeen(View.ShortKeyToSkipLabel), Game.IsSeen(View.NextButton)));

        // The replayed shell is visible through the armour, and only as its trail. The small window, which the death replay replaces, shows it the
        // same way.
        PoolItemComponent[] flying = [.. Scene.Collect<PoolItemComponent>().Where(static effect => effect.Object.Layer == SceneLayers.InternalReplay)];
        Assert.Equal(2, flying.Length);
        Assert.All(flying, static shown => Assert.False(Assert.Single(shown.weaponProjectiles).Active));
        Assert.True(GameMainInternalDamageReplayUIComponent.IsReplaying.Get() && DamageReplayWindowVisibility.IsHidden.Get());
        Assert.True(CamManager.Instance.GetGameCamera()!.CullingMask.Has(SceneLayers.InternalReplay));

        // After the player skips the screen, the replay continues without it; the trace appears when the shell arrives, and disappears with the
        // replay.
        Game.Run(1);
        Assert.Null(Trace());
        Game.Press(Key.Space);
        Assert.Equal((false, 1), (IsShown, GameTime.Scale));
        Game.Run(2);
        Assert.InRange(Vector3.Distance(Trace()!.Transform.Position, _tank.GetPosition()), 0, 4);
        Assert.True(CamManager.Instance.GetGameCamera()!.CullingMask.Has(Trace()!.Layer));
        Assert.Contains(Scene.Collect<DamageReplayInternalModule>(), part => part.GetIndex() == rack.GetIndex() && Vector3.Distance(part.Transform.Position, rack.GetCenterPosition()) < 1);
        Game.RunUntil(() => Trace() is null, atMostSeconds: 3);
        Assert.False(DamageReplayWindowVisibility.IsHidden.Get());
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_fire_has_no_shell_to_show_and_leaving_ends_the_film()
    {
        _tank.basePawn!.SetDeathReplayInfo(new InternalModuleDamageInfo
        {
            fireOwner = Gun,
            hitOwner = _tank,
            bulletUid = BulletUIDUtil.FIRE_BURN_UID,
            knockdownType = ModuleKnockdownType.fire_burned,
            hitPoint = _tank.GetPosition(),
            bulletDir = Vector3.UnitZ
        });
        _tank.basePawn.OnDeadActionCalled(EDeadActionType.Normal);
        Game.RunUntil(() => IsShown, atMostSeconds: 3);
        Assert.Equal((false, false), (Game.IsSeen(View.KillerInfo), Game.IsSeen(View.Legend)));
        Assert.Equal("Burnt out", View.VerdictLabel.Text);

        // No replay has copied the modules, so the wreck shows its own.
        Game.RunUntil(() => XRayLayerVisibility.IsXRayLayerVisible && BaseModuleDisplayManager.GetFor(_tank) is not null, atMostSeconds: 10);

        GameModeManager.Instance.ExitGameMode();
        Game.Run(0.1f);
        Assert.Equal((false, 1), (IsShown, GameTime.Scale));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void The_camera_stays_out_of_hills_on_its_way_and_of_houses_beside_the_wreck()
    {
        Bounds hill = HudField.Block(SceneLayers.TerrainLayer, new Vector3(40, 0, 0), new Vector3(30, 12, 40)).Bounds;
        Bounds[] houses = [.. ((int[])[-1, 1]).Select(side => HudField.Block(SceneLayers.BuildingLayer, new Vector3(0, 0, side * 9.5f), new Vector3(10, 20, 10)).Bounds)];
        _tank.basePawn!.SetDeathReplayInfo(new InternalModuleDamageInfo { fireOwner = Gun, hitPoint = new Vector3(1.5f, 1, 0), bulletDir = -Vector3.UnitX });
        _tank.basePawn.OnDeadActionCalled(EDeadActionType.Normal);
        Game.RunUntil(() => IsShown, atMostSeconds: 3);
        Game.Run(1);
        Game.Press(Key.Space);
        for (float time = 0; time < 4; time += 0.02f)
        {
            Game.Run(0.02f);
            Vector3 eye = CamManager.Instance.GetGameCamera()!.Transform.Position;
            Assert.False(houses.Append(hill).Any(solid => solid.Contains(eye)), $"After {time} s it is at {eye}.");
        }
    }

    private static SceneObject? Trace() => Scene.Find("Shot trace") is { ActiveInTree: true } trace ? trace : null;
}
