namespace Vantrel.Core.AssetSystem;

/// <summary>Every kind of content that packages can bring, and who collects it.</summary>
public static class CoreRegistrars
{
    public static IEnumerable<IAssetRegistrar> All =>
    [
        new ConfigRegistrar(),
        new BundleAssetRegistrar<PoolResource>("*.pooldata", "VFXsRes",
            (context, pack) => ExternalPoolResourceManager.Instance.AddExternalPoolResource(pack, context.File.Name)) { Options = Stays(seconds: 60) }
    ];

    /// <summary>For content that is likely to be asked for soon.</summary>
    private static LoadOptions Stays(int seconds) => new() { RetentionOverride = Retention.Idle, IdleSecOverride = seconds };
}
