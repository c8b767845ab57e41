namespace Vantrel.Core;

/// <summary>A service that collects usage statistics.</summary>
public abstract class AbstractDBProvider
{
    public abstract void TrackEvent(string eventName, string properties);
    public abstract void TrackEvent(string eventName, IReadOnlyDictionary<string, object> properties);
}

/// <summary>Passes on usage statistics. Without a service they are dropped, and no failure ever reaches the caller.</summary>
public sealed class DBManager : IManager<DBManager>
{
    /// <summary>The service in use, if any.</summary>
    public AbstractDBProvider? dbProvider { get; set; }

    public void TrackEvent(string eventName, string properties) => Track(provider => provider.TrackEvent(eventName, properties));

    public void TrackEvent(string eventName, IReadOnlyDictionary<string, object> properties) => Track(provider => provider.TrackEvent(eventName, properties));

    /// <summary>Asks the server whether it collects usage statistics. Events before its answer are not reported.</summary>
    public async Task AsyncTryInitAnalytics()
    {
        if (!AccountManager.IsConfigured)
            return;

        if (await AccountManager.Instance.GetAsync<AnalyticsStatusContent>(WebPaths.AnalyticsStatus, isSigned: false) is not { } status)
            return;   // no answer, so no reports either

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
