/*
 * Feeds small packages, written to disk by TestPackages, to PackageResolver.Resolve and checks
 * their order, the ones turned away and the lines reported. xUnit builds the class anew for each
 * case, so the constructor hooks Note to the static ModErrors.OnReported and Dispose unhooks it;
 * in between, _errors gathers what the case provokes. The data-driven test describes packages as
 * "guid needs guid minVersion", separated by semicolons.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Assets;

public sealed class PackageResolverTests : IDisposable
{
    private readonly TestPackages _packages = new();
    private readonly List<string> _errors = [];

    public PackageResolverTests() => ModErrors.OnReported += Note;

    /// <summary>
    /// The event is static, so a finished case that stayed hooked would be kept alive and go on
    /// collecting the reports of later ones.
    /// </summary>
    public void Dispose() => ModErrors.OnReported -= Note;

    /// <summary>
    /// TestPackages gives all of them version 2, so "b 2" is met and "b 3" is not. A package that
    /// merely waits for a rejected one is listed with "cycle" too, as a is in the third case. Guids
    /// that differ in case are two packages: "A; a; a" keeps A and one a.
    /// </summary>
    [Theory]
    [InlineData("a needs b 2; b needs c; c", "c b a", "")]
    [InlineData("a needs b 3; b", "b", "a: DependencyVersion the b need>=3 have=2")]
    [InlineData("a needs b; b needs gone", "", "b: Dependency the gone (gone), a: Dependency cycle")]
    [InlineData("a needs a; b needs c; c needs b; d", "d", "a: Dependency cycle, b: Dependency cycle, c: Dependency cycle")]
    [InlineData("A; a; a", "A a", "")]
    public void Packages_come_after_what_they_need_and_others_stay_out(string described, string resolved, string unresolved)
    {
        ResolveResult result = PackageResolver.Resolve([.. described.Split("; ").Select((package, i) =>
        {
            string[] parts = package.Split(" needs ");
            // The folder is the index, so two packages with one guid do not overwrite each other.
            // The spaces around the guid must be gone in the result, or neither the needs nor the
            // expected strings would match.
            return _packages.Add($"{i}", TestPackages.Info($" {parts[0]} ", parts[1..]));
        })]);

        Assert.Equal(resolved, string.Join(' ', result.Resolved.Select(package => package.Metadata.guid)));
        Assert.Equal(unresolved, string.Join(", ", result.Unresolved.Select(package =>
            $"{package.Metadata.guid}: {package.UnresolvedInfo.UnresolvedType} {package.UnresolvedInfo.Extra}")));
        // A package that does not come out costs one line. For "A; a; a" that is 3 - 2 = 1,
        // although the dropped duplicate does not appear in Unresolved.
        Assert.Equal(described.Split("; ").Length - result.Resolved.Count, _errors.Count);
    }

    [Fact]
    public void Of_two_with_one_guid_the_place_decides_then_the_version_and_then_the_order()
    {
        RawPackage old = _packages.Add("SteamApps/tank", TestPackages.Info("tank"));
        RawPackage first = _packages.Add("first/tank", TestPackages.Info("tank")), second = _packages.Add("second/tank", TestPackages.Info("tank"));
        RawPackage pretender = _packages.Add("TemporarilyBuild/tank", TestPackages.Info("tank"));
        // The copy shares the metadata of pretender and differs only in its root, which now lies
        // below FreshPackages. Both have version 2, so a different outcome can only come from the
        // place.
        RawPackage mine = pretender with { RootLocator = Path.Combine(GameEnvStartUp.FreshPackages, "tank") };

        // The package below SteamApps loses although it is given first.
        Assert.Same(first, Winner(old, first, second));
        Assert.Same(second, Winner(second, first));
        // A folder that merely bears the name TemporarilyBuild gains nothing: the order decides,
        // and first wins.
        Assert.Same(first, Winner(first, pretender));
        Assert.Same(mine, Winner(first, mine, old));

        // Version 3 now beats version 2 despite the later position, but still loses to the place
        // of mine.
        second.Metadata.modVersion++;
        Assert.Same(second, Winner(first, second));
        Assert.Same(mine, Winner(second, mine));

        static RawPackage Winner(params RawPackage[] raws) => Assert.Single(PackageResolver.Resolve(raws).Resolved).Raw;
    }

    [Fact]
    public void Whoever_takes_the_name_of_the_games_own_package_gets_another()
    {
        RawPackage core = _packages.Add("core", TestPackages.Info("core"), PackageOriginKind.BuiltIn);
        RawPackage thief = _packages.Add("thief", TestPackages.Info("core")), friend = _packages.Add("friend", TestPackages.Info("friend", "core"));

        ResolveResult result = PackageResolver.Resolve([thief, friend, core]);
        // The thief stays in the result under another guid and keeps its early position, while
        // core moves ahead of friend, which needs it.
        Assert.Equal([thief, core, friend], result.Resolved.Select(package => package.Raw));
        // The need for "core" must be bound to the built-in package and not to the one that
        // claimed its guid first.
        Assert.Same(core, result.Resolved[2].Dependencies[0].Raw);
        Assert.Equal((false, true), (result.Resolved[1].Origin.CanRemove, result.Resolved[0].Origin.CanRemove));
    }

    [Fact]
    public void A_folder_is_a_package_even_if_it_says_nothing_or_nonsense()
    {
        _packages.Add("silent", new ModPackageInfo(), "a.txt");
        string path = Path.Combine(_packages.Root.FullName, "silent", "package.json");
        // The same folder is read twice: first without a package.json, then with one that is cut
        // off in the middle.
        File.Delete(path);
        Check();
        File.WriteAllText(path, "{ \"guid\": ");
        Check();

        void Check()
        {
            RawPackage package = DirectoryPackageSource.TryBuild(new DirectoryInfo(Path.GetDirectoryName(path)!), PackageOriginKind.UserDirectory)!;
            // With no usable metadata the folder name serves as the name and the root path as the
            // guid.
            Assert.Equal(("silent", package.RootLocator), (package.Metadata.modName, package.Metadata.guid));
            Assert.Contains(package.Files, file => file.Name == "a.txt");
        }
    }

    [Theory]
    [InlineData("../../saves/common.json")]
    [InlineData("a\\..\\..\\b")]
    [InlineData("/etc/hosts")]
    [InlineData("C:\\b")]
    public void A_name_that_climbs_out_of_the_package_gets_a_line_and_is_dropped(string name)
    {
        // The name stands in two places, as a bundle and as something that "tank" needs, hence the
        // two lines expected below.
        var info = new ModPackageInfo { guid = "n", fileManifests = [new() { n = name }, new() { n = "tank", d = ["paint", name] }] };
        PackageResolver.Resolve([_packages.Add("climber", info)]);

        Assert.Equal(2, _errors.Count(error => error.Contains(name) && error.Contains("climber")));
        ModPackageInfo kept = PackageResolver.Resolve([_packages.Add("climber", info)]).Resolved[0].Metadata;
        // The entry with the bad name is gone altogether, while "tank" stays and loses only the
        // bad need.
        Assert.Equal(["paint"], Assert.Single(kept.fileManifests).d);
    }

    [Fact]
    public void An_endless_chain_of_bundles_does_not_end_the_game()
    {
        // Bundle 0 needs 1, 1 needs 2 and so on up to 99999, which needs a bundle that has no
        // manifest.
        var info = new ModPackageInfo { guid = "chain", fileManifests = [.. Enumerable.Range(0, 100_000).Select(static i => new ModFileManifest { n = $"{i}", d = [$"{i + 1}"] })] };
        ResolvedPackage package = Assert.Single(PackageResolver.Resolve([_packages.Add("chain", info)]).Resolved);
        // For a chain this deep the expected answer is the direct need alone. Following it by
        // recursion could overflow the stack, which .NET cannot catch and which would end the
        // whole process.
        Assert.Equal(["1"], package.Graph.GetAllDependencies("0"));
    }

    private void Note(ModPackageError error) => _errors.Add(error.ToString());
}
