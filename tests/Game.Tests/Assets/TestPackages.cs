/*
 * Writes packages as real folders below Root and reads them back through DirectoryPackageSource,
 * so tests receive a RawPackage built from disk. Info makes the metadata, and Add writes the
 * bundles, the package.json and finally the RawPackage. Add appends a manifest per bundle to the
 * caller's info, so an info used again still lists the earlier bundles.
 */
using System.Text;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;

namespace Vantrel.Tests.Assets;

/// <summary>A folder full of small packages.</summary>
internal sealed class TestPackages(DirectoryInfo? root = null)
{
    public DirectoryInfo Root { get; } = root ?? new DirectoryInfo(TestHome.NewFolder());

    /// <param name="files">The names of bundles with one text file each, named "name" or "name needs other, other".</param>
    public RawPackage Add(string folder, ModPackageInfo info, params string[] files) => Add(folder, info, PackageOriginKind.UserDirectory, files);

    public RawPackage Add(string folder, ModPackageInfo info, PackageOriginKind origin, params string[] files)
    {
        // Accepts nested names such as "SteamApps/tank" and folders that exist already, whose
        // files of the same name are then overwritten.
        DirectoryInfo place = Root.CreateSubdirectory(folder);
        foreach (string file in files)
        {
            string[] parts = file.Split(" needs ");
            string[] needs = parts.Length > 1 ? parts[1].Split(", ") : [];
            var bundle = new BundleWriter("text.txt", needs);
            bundle.Add("text.txt", Encoding.UTF8.GetBytes($"{parts[0]} of {folder}"));
            File.WriteAllBytes(Path.Combine(place.FullName, parts[0]), bundle.ToBytes());
            info.fileManifests.Add(new ModFileManifest { n = parts[0], d = needs });
        }

        // Comes after the loop, since only then does the info list the manifests of all the
        // bundles.
        File.WriteAllText(Path.Combine(place.FullName, "package.json"), RecordJson.Write(info));
        return DirectoryPackageSource.TryBuild(place, origin)!;
    }

    /// <summary>
    /// "b 3" becomes a need for guid b of at least version 3, shown as "the b"; without a number
    /// the minimum is 0.
    /// </summary>
    public static ModPackageInfo Info(string guid, params string[] needs) => new()
    {
        guid = guid,
        modVersion = 2,
        dependencies = [.. needs.Select(need => need.Split(' ')).Select(need => new ModPackageDependencyData
        {
            packageName = $"the {need[0]}",
            packageGuid = need[0],
            packageMiniVersion = need.Length > 1 ? int.Parse(need[1]) : 0
        })]
    };
}
