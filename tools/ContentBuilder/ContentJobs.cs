namespace Vantrel.ContentBuilder;

/// <summary>Everything there is to build, found by looking into the folders of <c>content/</c>.</summary>
public static class ContentJobs
{
    public static IReadOnlyList<ContentJob> In(string source)
    {
        var jobs = new List<ContentJob>();
        return jobs;
    }

    private static IEnumerable<string> Files(string folder, string pattern) =>
        Directory.Exists(folder) ? Directory.EnumerateFiles(folder, pattern).Order(StringComparer.Ordinal) : [];
}
