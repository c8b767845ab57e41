namespace Vantrel.Core;

/// <summary>A service that collects how the game is used.</summary>
public abstract class AbstractDBProvider
{
    public abstract void TrackEvent(string eventName, string properties);
    public abstract void TrackEvent(string eventName, IReadOnlyDictionary<string, object> properties);
}

/// <summary>Takes what the game reports about its use. Without a service it is dropped, and no failure ever reaches the caller.</summary>
public sealed class DBManager : IManager<DBManager>
{
    /// <summary>Null in a build that collects nothing, as the game's own does.</summary>
    public AbstractDBProvider? dbProvider { get; set; }

    public void TrackEvent(string eventName, string properties) => Track(provider => provider.TrackEvent(eventName, properties));

    public void TrackEvent(string eventName, IReadOnlyDictionary<string, object> properties) => Track(provider => provider.TrackEvent(eventName, properties));

    protected override void OnFirstFrame()
    {
        if (dbProvider is null)
            GameLog.Info(LogModule.System, "This build does not collect how it is used.");
    }

    private void Track(Action<AbstractDBProvider> report)
    {
        if (dbProvider is null)
            return;

        try
        {
            report(dbProvider);
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.System, $"Failed to track event due to {e.Message} at {e.StackTrace}");
        }
    }
}
