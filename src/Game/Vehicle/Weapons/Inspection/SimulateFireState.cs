using Vantrel.Core.Data;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

public struct SimulateFireStateConfig;

/// <summary>A weapon without a gun, for testing shells on a vehicle. The shells are real.</summary>
public sealed class SimulateFireState : BaseFireSystem<SimulateFireStateConfig>
{
    /// <summary>In seconds. A shell that has hit nothing by then has missed.</summary>
    private const float MaxFlightTime = 60;

    private BulletData? _curBulletData;
    private int _fireIndex;
    private SceneObject? _mockGo;

    public override void OnActivate()
    {
        base.OnActivate();
        // Inactive, so that it is not found among the units of the scene, and never assembled.
        _mockGo = Scene.Create(nameof(MockFireOwner));
        _mockGo.Active = false;
        SetInitSystem(_mockGo.Add<MockFireOwner>());
    }

    /// <param name="ray">Origin and direction of the shot.</param>
    /// <param name="bulletData">The shell, or a belt of them.</param>
    /// <param name="distance">The shell hits as if it had flown this many metres more.</param>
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

        // Finish the flight at once: it is not shown, and the shell has to arrive even while the game is paused.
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

/// <summary>A unit that stands in for the shooter of test shots.</summary>
public sealed class MockFireOwner : BaseInitSystem
{
    /// <summary>Test shots hit only the inspected vehicle: others in the garage would not be repaired.</summary>
    internal override bool CanHarm(BaseInitSystem? unit) => (ArmorInspectService.Vehicle ?? unit) == unit;

    protected override Task AssembleAsync(CancellationToken token) => Task.CompletedTask;
}
