/*
 * Covers what the replayed vehicle shows besides movement and gunfire: skill presentations driven
 * by buffs, oil fires and artillery shells. Presentations are created once at start and then
 * receive each buff change. A fire is only counted when its buff arrives; the flames appear with
 * the next Tick, which also restores them after a jump. Shells whose fire id matches no gun arrive
 * in SpawnSkillBullet, which tells artillery by the uid.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;
using Vantrel.Core.Utils;

namespace Vantrel.Core.Replay;

// Visible effects besides driving and firing: fires on board, drones, and shells without a gun.
public sealed partial class ReplayTankPawnDriver
{
    private readonly ReplaySkillConfigResolver _skillConfigResolver = new();
    private readonly ReplaySkillPresentationRegistry _skillPresentationRegistry = new();
    private readonly List<IReplaySkillPresentation> _skillPresentations = [];
    private string _commanderCrewGuid = "";

    /// <summary>Number of fires on board. Only one is shown.</summary>
    private int _fires;
    private SceneObject? _flames;
    private int[] _commanderSkillIndices = [];

    // Whether the artillery skill has been looked up, which happens with its first shell; and the skill, or null for none.
    private bool _artilleryResolved;
    private ArtillerySkillConfig? _artilleryConfig;

    /// <summary>
    /// Order matters, because Aim pairs providers with recorded aim points by index. With two
    /// turrets on the vehicle, the first provider appended here reads point 2.
    /// </summary>
    public void AppendAimProvider(ReplayTurretAimProvider provider) => _aimProviders.Add(provider);
    public void RemoveAimProvider(ReplayTurretAimProvider provider) => _aimProviders.Remove(provider);

    public void OnBuffState(EBuffTypeId type, bool isActive)
    {
        _skillPresentations.ForEach(skill => skill.OnBuffState(type, isActive));
        if (type != EBuffTypeId.OilFire)
            return;

        // Fires may overlap: two starts give 2, the first end leaves 1 and the flames stay, the
        // second reaches 0 and ends them.
        _fires += isActive ? 1 : -1;
        if (_fires == 0)
            VehicleOilFireBuff.EndFlames(ref _flames, _tank);
    }

    public void Teardown()
    {
        VehicleOilFireBuff.EndFlames(ref _flames, _tank);
        _fires = 0;
        // Disposing may call back into RemoveAimProvider, so the driver's aim list must still be
        // usable here.
        _skillPresentations.ForEach(static skill => skill.Dispose());
        _skillPresentations.Clear();
    }

    private void CreateSkillPresentations() =>
        _skillPresentationRegistry.Create(_tank!, this, _commanderCrewGuid, _commanderSkillIndices, _skillConfigResolver, _skillPresentations);

    /// <summary>Shows flames at a fuel tank, if possible a destroyed one: the record does not say what burns.</summary>
    private void ShowFire()
    {
        if (_fires > 0 && _flames is null)
        {
            // False sorts before true, so a destroyed tank wins; among equals, MaxBy keeps the
            // first.
            VehicleOilFireBuff.ShowFlames(ref _flames, VehicleModuleUtil.GetModules(_tank).Where(static module => module._isOilTank)
                .MaxBy(static tank => tank.Component!.IsModuleDestroyed()), float.PositiveInfinity);
        }
    }

    /// <summary>
    /// The caller has already checked that the vehicle is ready and the pose plausible, hence the
    /// null-forgiving operators.
    /// </summary>
    private void SpawnSkillBullet(ReplayBulletSpawned launch)
    {
        BulletUIDUtil.DecodeUID(launch.BulletUid, out _, out long fireIndex, out _, out long volley);
        if (fireIndex != BulletUIDUtil.ARTILLERY_FIRE_INDEX)
            return;

        if (!_artilleryResolved)
        {
            // Set before the lookup, so that a result of null is remembered too and later shells
            // do not search again.
            _artilleryResolved = true;
            _artilleryConfig = _skillConfigResolver.Resolve<ArtillerySkillConfig>(_tank!, _commanderCrewGuid, _commanderSkillIndices);
        }

        // The volley decoded from the uid is an index into spawnInfos: with three entries, 0 to 2
        // pass, and 3 is logged and dropped.
        if (_artilleryConfig is not { } config || volley < 0 || volley >= config.spawnInfos.Length)
        {
            GameLog.Error(LogModule.GameMode, $"[Replay] Cannot resolve artillery shell for uid {launch.BulletUid}");
            return;
        }

        if (config.GetBulletData(config.spawnInfos[volley])?.GetActualBullet(launch.BulletUid) is not { } shell)
        {
            GameLog.Error(LogModule.GameMode, $"[Replay] Artillery bullet data missing for uid {launch.BulletUid}");
            return;
        }

        // No gun fired this shell, so the main gun stands in as its owner.
        if (Parts.mainTankFire is not { } owner || BulletManager.Instance.GetBullet(shell) is not { } bullet)
            return;

        (bullet.Position, bullet.Rotation) = (BattleExtension.ToQuelt(launch.Position!), BattleExtension.ToQuelt(launch.Rotation!));
        (bullet.IsFakeBullet, bullet.UseGravity, bullet.DispersionDir) = (true, launch.IsGravity, launch.DispersionDir.ToPoint());
        bullet.Initialize(launch.BulletUid, owner, shell, bullet.Position);
        if (bullet.IsFlying(launch.BulletUid))
            bullet.Execute();
    }
}
