namespace Vantrel.Core;

/// <summary>Reports to the server what the game is used for. Neither account nor device goes along.</summary>
public sealed class AnalyticsServiceDBProvider : AbstractDBProvider
{
    // As they were when the reports began.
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
