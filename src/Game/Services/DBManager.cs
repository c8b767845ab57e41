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
    /// <summary>Null unless the server collects such things.</summary>
    public AbstractDBProvider? dbProvider { get; set; }

    public void TrackEvent(string eventName, string properties) => Track(provider => provider.TrackEvent(eventName, properties));

    public void TrackEvent(string eventName, IReadOnlyDictionary<string, object> properties) => Track(provider => provider.TrackEvent(eventName, properties));

    /// <summary>Asks the server whether it wants to know. What happens before its answer is not reported.</summary>
    public async Task AsyncTryInitAnalytics()
    {
        if (!AccountManager.IsConfigured)
            return;

        if (await AccountManager.Instance.GetAsync<AnalyticsStatusContent>(WebPaths.AnalyticsStatus, isSigned: false) is not { } status)
            return;   // no answer, and nobody to report to

        if (status.enabled)
            dbProvider = new AnalyticsServiceDBProvider();
        GameLog.Info(LogModule.System, status.enabled
            ? "This server collects how the game is used, without names."
            : "This server does not collect how the game is used.");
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
            GameLog.Error(LogModule.System, "Failed to track event due to", e);
        }
    }
}
