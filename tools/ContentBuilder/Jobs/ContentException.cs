namespace Vantrel.ContentBuilder;

/// <summary>A problem that the author of the content can solve, with its place.</summary>
/// <param name="file">The source file that has to be changed. It can be left out if it is the first one that the job reads.</param>
/// <param name="line">Counted from 1; 0 when it is unknown or the whole file is meant.</param>
public sealed class ContentException(string message, string? file = null, int line = 0) : Exception(message)
{
    /// <summary>Describes the mistake in the form that build tools and editors turn into a link.</summary>
    public string Describe(ContentJob job) => Describe(job.Inputs.FirstOrDefault(), job.Name);

    /// <param name="usualFile">File of the mistake, if the exception itself names none.</param>
    /// <param name="work">Description of the work, for a mistake without any file.</param>
    public string Describe(string? usualFile, string work)
    {
        string? source = file ?? usualFile;
        string place = source is null ? work : Path.GetFullPath(source) + (line > 0 ? $"({line})" : "");
        return $"{place}: error CONTENT: {Message}";
    }
}
