namespace Vantrel.Core;

/// <summary>Sends usage statistics to the server, without account or device.</summary>
public sealed class AnalyticsServiceDBProvider : AbstractDBProvider
{
    // Parameters of every event. They keep the values that they had when reporting began.
    private readonly AnalyticsParameter
        version = new() { name = "version", value = $"{GameDataManager.LocalVersion}" },
        userRegion = new() { name = "user_region", value = GameDataManager.userRegion };

    public override void TrackEvent(string eventName, string properties) =>
        Send(eventName, [new AnalyticsParameter { name = "property", value = properties }, version, userRegion]);

    public override void TrackEvent(string eventName, IReadOnlyDictionary<string, object> properties) =>
        Send(eventName, [version, userRegion, .. properties.Select(static property => new AnalyticsParameter { name = property.Key, value = property.Value.ToString()! })]);

    private static void Send(string eventName, List<AnalyticsParameter> parameters) => AccountManager.Instance.SendJsonAsync(
        $"{AccountManager.backendUrl}/{WebPaths.AnalyticsEvent}",
        WebJson.Write(new AnalyticsEventRequest { name = eventName, parameters = parameters }),
        isSigned: false).Forget("Reporting an event");
}
