using System.Collections;
using System.Security.Cryptography;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Assets;

/// <summary>
/// Finds fields that the asset cache does not store: from the second start on, they are empty until the bundle is loaded. Add a new field to the
/// codec and raise its version, or add the field to the list here if all its readers load the bundle first.
/// </summary>
public sealed class AssetCacheFieldTests
{
    [Fact]
    public void Vehicles() => Assert.Equal("thumbnail cookedDirectory", Omitted(new VehicleInfoProtoCacheCodec(), new VehicleInfo()));

    [Fact]
    public void Maps() => Assert.Equal("miniMapData", Omitted(new MapDataCacheCodec(), new MapData()));

    [Fact]
    public void Camouflages() => Assert.Equal("r g b d uvScale mask camoThumbnail", Omitted(new CamouflageDataCacheCodec(), new CamouflageData()));

    [Fact]
    public void Effects() => Assert.Equal("comment identifier.comment spawnReses.spawnObject spawnReses.comment", Omitted(new PoolResourceCacheCodec(), new PoolResource()));

    [Fact]
    public void Voices()
    {
        // The cache returns the guid as the record's Name.
        string[] omitted = Omitted<BaseCrewVoiceData>(new CrewVoiceCacheCodec(), new CrewSndxVoiceData()).Split(' ');
        Assert.Equal(["comment", "guid"], omitted.Where(static field => !field.Contains("Event")));
    }

    [Fact]
    public void An_envelope_notices_every_change()
    {
        byte[] envelope = AssetCacheCrypto.Encrypt([]);
        Assert.Equal(64, envelope.Length);
        Assert.NotEqual(envelope, AssetCacheCrypto.Encrypt([]));
        Assert.Empty(AssetCacheCrypto.Decrypt(envelope));
        Assert.Throws<InvalidDataException>(() => AssetCacheCrypto.Decrypt(envelope[..47]));
        for (int i = 0; i < envelope.Length; i++)
            Assert.Throws<CryptographicException>(() => AssetCacheCrypto.Decrypt([.. envelope[..i], (byte)~envelope[i], .. envelope[(i + 1)..]]));
    }

    /// <summary>Writes a record to a cache entry and reads it back. Returns the names of the stored fields that were lost.</summary>
    private static string Omitted<T>(IAssetCacheCodec<T> codec, T record) where T : class
    {
        int counter = 0;
        Fill(record, ref counter);
        return string.Join(' ', Differences("", record.GetType(), record, codec.Deserialize(codec.Serialize(record)!)));
    }

    private static bool IsAsset(Type type) => type.IsSubclassOf(typeof(EngineObject)) && type != typeof(PoolResourceIdentifierData);

    private static bool IsPlain(Type type) => type.IsPrimitive || type.IsEnum || type == typeof(string);

    private static object Fill(object record, ref int counter)
    {
        foreach (StoredField field in StoredFields.Of(record.GetType()).All.Where(static field => !IsAsset(field.Type)))
            field.Set(record, Another(field.Type, field.Get(record), ref counter));
        return record;
    }

    private static object Another(Type type, object? usual, ref int counter)
    {
        counter++;
        if (type == typeof(bool))
            return usual is not true;
        if (type == typeof(string))
            return $"text {counter}";
        if (type.IsEnum)
            return Enum.GetValues(type).Cast<object>().Last(value => !value.Equals(usual));
        if (type.IsPrimitive)
            return Convert.ChangeType(counter + 100, type);

        object made = Activator.CreateInstance(type)!;
        if (made is not IList list)
            return Fill(made, ref counter);

        list.Add(Another(type.GenericTypeArguments[0], null, ref counter));
        return list;
    }

    private static IEnumerable<string> Differences(string path, Type type, object? before, object? after)
    {
        if (path.Length > 0 && IsAsset(type))
            return [path];
        if (IsPlain(type) || type.IsValueType && type != typeof(AssetProp))
            return Equals(before, after) ? [] : [path];
        if (before is IList items)
            return after is IList { Count: 1 } kept ? Differences(path, type.GenericTypeArguments[0], items[0], kept[0]) : [path];
        return StoredFields.Of(type).All.SelectMany(field => Differences($"{path}.{field.Name}".TrimStart('.'), field.Type, field.Get(before!), field.Get(after!)));
    }
}
