/*
 * Builds zipped mod packages in memory for the workshop's tests and tells which packages the game
 * has resolved. Make writes a package.json and one text file that holds GUID and version, such as
 * "mine 2", so a test can read on the disk which version was unpacked.
 */
using System.IO.Compression;
using System.Text;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;

namespace Vantrel.Tests.WorkshopOnline;

/// <summary>Packages that hold hardly anything, as authors would pack them.</summary>
internal static class TinyPackages
{
    /// <summary>
    /// Without needs there are no dependencies, and needsVersion has no effect.
    /// </summary>
    public static byte[] Make(string guid, int version = 1, string? needs = null, string buildTarget = "Universal", string folder = "", int needsVersion = 1)
    {
        var info = new ModPackageInfo
        {
            guid = guid,
            modName = $"Name of {guid}",
            modVersion = version,
            buildTarget = buildTarget,
            author = "Somebody",
            contents = [new PackageContent { kind = PackageContent.Part, guid = $"thing of {guid}" }],
            dependencies = needs is null ? [] : [new ModPackageDependencyData { packageGuid = needs, packageName = needs, packageMiniVersion = needsVersion }]
        };
        var bytes = new MemoryStream();
        using (var zip = new ZipArchive(bytes, ZipArchiveMode.Create))
        {
            Write(zip, $"{folder}package.json", Encoding.UTF8.GetBytes(WebJson.Write(info)));
            // Slashes are replaced so that the file stays in its folder: "../../saves" becomes
            // "..-..-saves.txt".
            Write(zip, $"{folder}{guid.Replace('/', '-')}.txt", Encoding.UTF8.GetBytes($"{guid} {version}"));
        }

        // Taken after the using block, whose end completes the zip.
        return bytes.ToArray();
    }

    /// <summary>The GUIDs of the packages in the game.</summary>
    public static IEnumerable<string> InGame => AssetBundleManager.GetPackageInfos(isResolvedPackage: true).Select(static package => package.Metadata.guid);

    private static void Write(ZipArchive zip, string name, byte[] content)
    {
        using Stream entry = zip.CreateEntry(name).Open();
        entry.Write(content);
    }
}
