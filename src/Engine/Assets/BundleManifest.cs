/*
 * Carries a bundle's description between its JSON bytes and memory: BundleWriter writes it with
 * ToJson, and BundleFile calls Parse before it looks up the main asset, so callers never see a
 * half-filled manifest.
 */
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Vantrel.Engine;

/// <summary>Contents of <c>bundle.json</c>: the version of the format, the main asset, and the bundles that this one needs.</summary>
internal sealed record BundleManifest(
    [property: JsonPropertyName("format")] int Format,
    [property: JsonPropertyName("main")] string Main,
    [property: JsonPropertyName("needs")] string[] Needs)
{
    public const string Path = "bundle.json";
    /// <summary>
    /// Parse demands exactly this number, so raising it refuses every bundle written before.
    /// </summary>
    public const int CurrentFormat = 1;

    public static BundleManifest Parse(byte[] json)
    {
        BundleManifest? manifest;
        try
        {
            manifest = JsonSerializer.Deserialize<BundleManifest>(json);
        }
        catch (JsonException e)
        {
            throw new BadDataException($"{Path}: {e.Message}", e);
        }

        if (manifest?.Format != CurrentFormat)
            throw new BadDataException($"it has format {manifest?.Format}, this game reads format {CurrentFormat}");
        // The deserializer leaves absent properties null in spite of their declared types, so
        // {"format":1} gets as far as this check.
        if (manifest.Main is null || manifest.Needs is null || manifest.Needs.Contains(null))
            throw new BadDataException($"{Path} does not say what its main asset is and which bundles it needs");
        return manifest;
    }

    public byte[] ToJson() => JsonSerializer.SerializeToUtf8Bytes(this);
}
