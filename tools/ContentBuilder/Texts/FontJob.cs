using System.ComponentModel;
using System.Diagnostics;
using SkiaSharp;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Fetches the faces for Chinese, Japanese and Korean that <c>content/fonts/package.json</c> names, and keeps the regular and the semi-bold weight of
/// each with its licence. They lie in <c>data</c>, because the start screen needs them before any package is known.
/// </summary>
/// <param name="isRequired">Whether the build fails without them, as a release must. Any other build goes on without them.</param>
public sealed class FontJob(string folder, bool isRequired) : ContentJob
{
    /// <summary>
    /// Weights of the theme: their names in the packages, and the suffixes of their files here. The game adds them in alphabetical order, and the
    /// first one of a family is the default. Without a bold face the toolkit smears the regular one, and dense characters turn into blobs.
    /// </summary>
    private static readonly (string Package, string File)[] Weights = [("400Regular", ""), ("600SemiBold", "_600")];

    private static readonly TimeSpan Timeout = TimeSpan.FromMinutes(3);

    public override string Name => isRequired ? "fonts/release" : "fonts/spare";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs { get; } = [.. new[] { "package.json", "package-lock.json", ".npmrc" }.Select(file => Path.Combine(folder, file))];
    public override float TypicalSeconds => 30;

    /// <summary>The program that fetches the packages.</summary>
    public string Npm { get; init; } = OperatingSystem.IsWindows() ? "npm.cmd" : "npm";

    /// <summary>Whether the system has faces for these scripts. Most desktops do, and are spared 150 MB of downloads.</summary>
    public static bool SystemHasFaces() => "战戰の전".All(letter => SKFontManager.Default.MatchCharacter(letter) is not null);

    public override void Build(JobOutput output)
    {
        DirectoryInfo work = Directory.CreateTempSubdirectory("tarnhold-fonts-");
        try
        {
            foreach (string input in Inputs)
                File.Copy(input, Path.Combine(work.FullName, Path.GetFileName(input)));

            if (Fetch(work.FullName) is not { } obstacle)
                Keep(work.FullName, output);
            else if (isRequired)
                throw new ContentException($"The fonts could not be fetched: {obstacle}. docs/content.md says what to do, and 'npm ci' in this folder shows more.");
            else
                output.Note = $"Chinese, Japanese and Korean will show boxes: this system has no font for them and {obstacle}. docs/content.md says what to do.";
        }
        finally
        {
            RetryingFile.DeleteFolder(work.FullName);
        }
    }

    /// <returns>The problem; null when the packages are there.</returns>
    private string? Fetch(string into)
    {
        // npm verifies the checksums of the lock file, and runs no scripts of the packages.
        var command = new ProcessStartInfo(Locate(Npm), ["ci", "--ignore-scripts", "--prefer-offline", "--fetch-retries=0", "--no-audit", "--no-fund"])
        {
            WorkingDirectory = into,
            RedirectStandardOutput = true,
            RedirectStandardError = true
        };
        try
        {
            // The output of npm is dropped.
            using Process npm = Process.Start(command)!;
            npm.BeginOutputReadLine();
            npm.BeginErrorReadLine();
            if (npm.WaitForExit(Timeout))
                return npm.ExitCode == 0 ? null : "npm could not download them";

            npm.Kill(entireProcessTree: true);
            npm.WaitForExit();
            return "the download took too long";
        }
        catch (Win32Exception)
        {
            return "npm is not installed";
        }
    }

    /// <summary>On Windows npm is a batch file, which finds its own folder only when it is called by its full path.</summary>
    private static string Locate(string program) =>
        (Environment.GetEnvironmentVariable("PATH") ?? "").Split(Path.PathSeparator).Select(place => Path.Combine(place, program)).FirstOrDefault(File.Exists) ?? program;

    private static void Keep(string fetched, JobOutput output)
    {
        foreach ((string weight, string ending) in Weights)
        {
            foreach (string face in Directory.EnumerateFiles(fetched, $"*_{weight}.ttf", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
            {
                string name = Path.GetFileName(face).Split('_')[0];
                output.Write($"data/fonts/{name}{ending}.ttf", File.ReadAllBytes(face));
                if (ending.Length == 0)
                    output.Write($"data/fonts/{name}.licence.txt", File.ReadAllBytes(Path.Combine(Path.GetDirectoryName(face)!, "..", "LICENSE_FONT")));
            }
        }
    }
}
