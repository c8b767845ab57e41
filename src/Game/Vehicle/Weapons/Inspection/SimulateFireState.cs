using Vantrel.Core.Data;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

public struct SimulateFireStateConfig;

/// <summary>A weapon without a gun, with which the player tries shells on a vehicle in the garage. The shells are real.</summary>
public sealed class SimulateFireState : BaseFireSystem<SimulateFireStateConfig>
{
    /// <summary>In seconds. What has met nothing by then flies past.</summary>
    private const float MaxFlightTime = 60;

    private BulletData? _curBulletData;
    private int _fireIndex;
    private SceneObject? _mockGo;

    public override void OnActivate()
    {
        base.OnActivate();
        // Switched off, it is not found among the units of the scene, and never assembled.
        _mockGo = Scene.Create(nameof(MockFireOwner));
        _mockGo.Active = false;
        SetInitSystem(_mockGo.Add<MockFireOwner>());
    }

    /// <param name="ray">From where, and which way.</param>
    /// <param name="bulletData">The shell, or a belt of them.</param>
    /// <param name="distance">It has lost as much force as after so many metres more.</param>
    public void SimulateFire(Ray ray, BulletData bulletData, float distance)
    {
        long uid = GetNextBulletUID();
        _curBulletData = bulletData.GetActualBullet(uid);
        if (BulletManager.Instance.GetBullet(_curBulletData) is not { } bullet)
            return;

        (bullet.Position, bullet.Rotation) = (ray.Origin, Turn.Look(ray.Direction));
        (bullet.UseGravity, bullet.IsFakeBullet, bullet.IgnoresEnvironment, bullet.ExtraDistance) = (false, false, true, distance);
        bullet.Initialize(uid, this, _curBulletData, ray.Origin);
        if (bullet.IsFlying(uid))
            bullet.Execute();

        // Nobody looks at its flight, and it has to arrive while the battle stands still.
        for (float seconds = MathF.Min(bullet.LifeTime, MaxFlightTime); seconds > 0 && bullet.IsFlying(uid); seconds -= BulletManager.DeltaTime)
            BulletManager.Instance.TickStep(bullet);
    }

    public long GetNextBulletUID() => BulletUIDUtil.EncodeUID(0, 0, _fireIndex++, 0);

    public override BulletData? GetBulletAtIndex(int index) => _curBulletData;

    public void DisposeSimulate()
    {
        if (_mockGo.Exists())
            _mockGo.Destroy();
        _mockGo = null;
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        DisposeSimulate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_curBulletData, _fireIndex, _mockGo) = (null, 0, null);
    }
}

/// <summary>Stands for the shooter where there is none.</summary>
public sealed class MockFireOwner : BaseInitSystem
{
    /// <summary>Nobody repairs what else is parked in a garage.</summary>
    internal override bool CanHarm(BaseInitSystem? unit) => (ArmorInspectService.Vehicle ?? unit) == unit;

    protected override Task AssembleAsync(CancellationToken token) => Task.CompletedTask;
}
