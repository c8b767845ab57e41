namespace Vantrel.Core.AssetSystem;

/// <summary>The usable packages, sorted so that dependencies come first, and those whose dependencies are not met.</summary>
public sealed record ResolveResult(IReadOnlyList<ResolvedPackage> Resolved, IReadOnlyList<UnresolvedPackage> Unresolved);

/// <summary>Resolves the dependencies between packages.</summary>
public static class PackageResolver
{
    /// <summary><see cref="UnresolvedInfo.Extra"/> of a package whose dependencies exist, but cannot all be used.</summary>
    public const string NeedsUnusable = "cycle";

    /// <summary>
    /// Finds the usable packages. Changes metadata: packages without a guid, or with that of a built-in package, get a generated one.
    /// </summary>
    /// <param name="raws">If two have the same guid, the one with the higher <see cref="PackageOverride.Rank"/> stays, else the newer one.</param>
    public static ResolveResult Resolve(IReadOnlyList<RawPackage> raws)
    {
        Identify(raws);
        foreach (RawPackage raw in raws)
        {
            if (raw.MetadataFault is { } fault)
                ModErrors.Report(new MetadataError(raw.Metadata.guid, raw.RootLocator, fault));
        }

        var byGuid = new OrderedDictionary<string, RawPackage>(StringComparer.Ordinal);
        foreach (RawPackage raw in raws)
        {
            string guid = raw.Metadata.guid;
            if (byGuid.TryAdd(guid, raw))
                continue;

            (RawPackage loser, RawPackage kept) = PackageOverride.Prefer(raw, byGuid[guid]) ? (byGuid[guid], raw) : (raw, byGuid[guid]);
            byGuid[guid] = kept;

            // An older version that loses is no error: a mod installed by hand may get its next version from the workshop.
            if (loser.Metadata.modVersion >= kept.Metadata.modVersion)
                ModErrors.Report(new DuplicateGuidError(guid, loser.RootLocator, kept.RootLocator));
        }

        var unresolved = new List<UnresolvedPackage>();
        var candidates = new List<Candidate>();
        foreach (RawPackage raw in byGuid.Values)
        {
            DropPathsFromManifests(raw);
            if (FindFault(raw, byGuid, out List<string> needs) is { } fault)
                unresolved.Add(new UnresolvedPackage(raw, fault));
            else
                candidates.Add(new Candidate(raw, needs));
        }

        return new ResolveResult(Order(candidates, unresolved), unresolved);
    }

    private static void Identify(IReadOnlyList<RawPackage> raws)
    {
        foreach (RawPackage raw in raws)
            raw.Metadata.guid = raw.Metadata.guid.Trim() is { Length: > 0 } guid ? guid : OwnIdentity(raw);

        // A mod that calls itself "core" stays, but with another guid: it must neither replace the game's package nor be hidden by it.
        HashSet<string> builtIn = [.. raws.Where(raw => raw.OriginKind == PackageOriginKind.BuiltIn).Select(raw => raw.Metadata.guid)];
        foreach (RawPackage raw in raws)
        {
            if (raw.OriginKind != PackageOriginKind.BuiltIn && builtIn.Contains(raw.Metadata.guid))
                raw.Metadata.guid = OwnIdentity(raw);
        }
    }

    private static string OwnIdentity(RawPackage raw) => $"_synth_:{raw.RootLocator}";

    /// <summary>
    /// Removes names from the package's manifest that lead out of the package, such as "../core". Bundles are named by file name.
    /// </summary>
    private static void DropPathsFromManifests(RawPackage raw)
    {
        bool Refuse(string name)
        {
            bool climbs = name.Split('/', '\\') is ["", _, ..] || name.Split('/', '\\').Contains("..") || name.Contains(':');
            if (climbs)
                ModErrors.Report(new ManifestNameError(raw.Metadata.guid, raw.RootLocator, name));
            return climbs;
        }

        raw.Metadata.fileManifests.RemoveAll(manifest => Refuse(manifest.n));
        foreach (ModFileManifest manifest in raw.Metadata.fileManifests)
            manifest.d = Array.FindAll(manifest.d, name => !Refuse(name));
    }

    /// <summary>Finds out why a package cannot be used: it is left out, or a dependency is not met.</summary>
    private static UnresolvedInfo? FindFault(RawPackage raw, OrderedDictionary<string, RawPackage> all, out List<string> needs)
    {
        needs = [];
        if (raw.LeftOutReason is { } reason)
            return new UnresolvedInfo(EUnresolvedType.LeftOut, reason);

        ModPackageInfo package = raw.Metadata;
        foreach (ModPackageDependencyData dependency in package.dependencies)
        {
            string guid = dependency.packageGuid.Trim();
            if (guid.Length == 0)
                continue;

            if (!all.TryGetValue(guid, out RawPackage? needed))
            {
                ModErrors.Report(new MissingDependencyError(package.guid, raw.RootLocator, dependency.packageName, dependency.packageGuid));
                return new UnresolvedInfo(EUnresolvedType.Dependency, $"{dependency.packageName} ({dependency.packageGuid})");
            }

            int version = needed.Metadata.modVersion, wanted = dependency.packageMiniVersion;
            if (version < wanted)
            {
                ModErrors.Report(new DependencyVersionError(package.guid, raw.RootLocator, dependency.packageName, dependency.packageGuid, wanted, version));
                return new UnresolvedInfo(EUnresolvedType.DependencyVersion, $"{dependency.packageName} need>={wanted} have={version}");
            }

            needs.Add(guid);
        }

        return null;
    }

    /// <summary>
    /// Topological sort: repeatedly takes the packages whose dependencies have all been taken. The rest are in a cycle, or depend on an
    /// unusable package.
    /// </summary>
    private static List<ResolvedPackage> Order(List<Candidate> candidates, List<UnresolvedPackage> unresolved)
    {
        var resolved = new OrderedDictionary<string, ResolvedPackage>(StringComparer.Ordinal);
        int before;
        do
        {
            before = resolved.Count;
            candidates.RemoveAll(candidate => candidate.Needs.TrueForAll(resolved.ContainsKey) &&
                resolved.TryAdd(candidate.Raw.Metadata.guid, new ResolvedPackage(candidate.Raw, candidate.Needs.ConvertAll(guid => resolved[guid]))));
        }
        while (resolved.Count > before);

        foreach (Candidate candidate in candidates)
        {
            ModErrors.Report(new DependencyCycleError(candidate.Raw.Metadata.guid, candidate.Raw.RootLocator));
            unresolved.Add(new UnresolvedPackage(candidate.Raw, new UnresolvedInfo(EUnresolvedType.Dependency, NeedsUnusable)));
        }

        return [.. resolved.Values];
    }

    private sealed record Candidate(RawPackage Raw, List<string> Needs);
}
