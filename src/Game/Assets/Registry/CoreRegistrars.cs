namespace Vantrel.Core.AssetSystem;

/// <summary>Every kind of content that packages can bring.</summary>
public static class CoreRegistrars
{
    public static IEnumerable<IAssetRegistrar> All => [];
}
