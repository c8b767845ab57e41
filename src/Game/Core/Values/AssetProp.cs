namespace Vantrel.Core;

/// <summary>Reference to an asset that is loaded on demand, such as a portrait or a model.</summary>
public struct AssetProp() : IEquatable<AssetProp>
{
    public string assetGUID = "";
    public string extra = "";

    public readonly bool Equals(AssetProp other) => assetGUID == other.assetGUID;
    public override readonly bool Equals(object? obj) => obj is AssetProp other && Equals(other);
    public override readonly int GetHashCode() => assetGUID?.GetHashCode() ?? 0;

    public static bool operator ==(AssetProp left, AssetProp right) => left.Equals(right);
    public static bool operator !=(AssetProp left, AssetProp right) => !left.Equals(right);
}
