namespace Vantrel.Core;

public struct CreateChaffParameter
{
    public BaseInitSystem? Vehicle;
    public Vector3 Position;
    public float Duration;
    public Vector3 Velocity;
}

/// <summary>A cloud of chaff, which disturbs radars. It does not move.</summary>
public sealed class ChaffCloud
{
    public Vector3 position;
    public float deployTime;
    public float duration;
    public BaseInitSystem? deployer;

    public float Age => GameTime.Now - deployTime;
    public bool IsExpired => Age > duration;
    /// <summary>Falls from 1 to 0 over the lifetime of the cloud.</summary>
    public float SignalStrength => duration > 0 ? Math.Clamp(1 - Age / duration, 0, 1) : 0;
}

/// <summary>Manages all chaff of the battle.</summary>
public sealed class ChaffCloudManager : IManager<ChaffCloudManager>
{
    private readonly List<ChaffCloud> _activeClouds = [];

    /// <summary>All clouds, the oldest first.</summary>
    public IReadOnlyList<ChaffCloud> ActiveClouds => _activeClouds;

    public void Deploy(CreateChaffParameter parameter)
    {
        _activeClouds.Add(new ChaffCloud { position = parameter.Position, deployTime = GameTime.Now, duration = parameter.Duration, deployer = parameter.Vehicle });
        ChaffEffect.Show(parameter);
    }

    public void CleanExpired() => _activeClouds.RemoveAll(static cloud => cloud.IsExpired);

    public void ClearAll() => _activeClouds.Clear();

    /// <summary>Whether a unit has deployed chaff recently and is still near it.</summary>
    public bool HasRecentChaffNear(Vector3 targetPosition, BaseInitSystem deployer, float maxAge, float maxDistance)
    {
        foreach (ChaffCloud cloud in _activeClouds)
        {
            if (cloud.deployer == deployer && cloud.Age <= maxAge && !cloud.IsExpired && Vector3.Distance(cloud.position, targetPosition) <= maxDistance)
                return true;
        }

        return false;
    }
}
