using System.IO.Hashing;

namespace Vantrel.Core.AssetSystem;

/// <summary>Base class of the codecs: computes keys, encrypts entries and logs failures.</summary>
public abstract class CacheCodec<T> : IAssetCacheCodec<T> where T : class
{
    public Type AssetType => typeof(T);
    public abstract int Version { get; }
    public abstract string FileExtension { get; }

    /// <summary>Prefix of the codec's lines in the log.</summary>
    protected abstract string Label { get; }

    public Task<AssetCacheKey> ComputeKeyAsync(IPackageFile file, CancellationToken token = default) => Work.Run(() =>
    {
        if (!file.Exists)
            return default;

        using Stream content = file.OpenRead();
        var hash = new XxHash32();
        hash.Append(content);
        return content.Length == 0 ? default : new AssetCacheKey(file.GetReadPath(), hash.GetCurrentHashAsUInt32(), content.Length, file.Name, Version);
    }, $"hashing {file.Name}").WaitAsync(token);

    /// <summary>Whether the asset can be cached. By default, false for derived classes: they have more data than an entry stores.</summary>
    public virtual bool CanCache(T asset) => asset.GetType() == typeof(T);

    public byte[]? Serialize(T asset)
    {
        try
        {
            return AssetCacheCrypto.Encrypt(Encode(asset));
        }
        catch (Exception e)
        {
            ResourceLog.ErrorWithCause($"{Label} encode failed: {e.Message}", e);
            return null;
        }
    }

    public T? Deserialize(byte[] bytes)
    {
        try
        {
            return bytes.Length == 0 ? null : Decode(AssetCacheCrypto.Decrypt(bytes));
        }
        catch (Exception e)
        {
            ResourceLog.ErrorWithCause($"{Label} decode failed: {e.Message}", e);
            return null;
        }
    }

    protected abstract byte[] Encode(T asset);
    protected abstract T Decode(byte[] content);
}

/// <summary>A codec whose entries are a small record as JSON.</summary>
public abstract class MetadataJsonCacheCodec<TAsset, TDto> : CacheCodec<TAsset> where TAsset : class where TDto : class
{
    public sealed override string FileExtension => ".json";

    protected sealed override string Label => $"{typeof(TAsset).Name} cache";

    protected abstract TDto BuildDto(TAsset asset);
    protected abstract TAsset ApplyDto(TDto dto);

    protected sealed override byte[] Encode(TAsset asset) => RecordJson.WriteBytes(BuildDto(asset));
    protected sealed override TAsset Decode(byte[] content) => ApplyDto(RecordJson.Read<TDto>(content));
}
