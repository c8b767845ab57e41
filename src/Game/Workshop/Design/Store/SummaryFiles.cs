namespace Vantrel.Core;

/// <summary>Summaries of saved designs for lists. Each is a small file, so that the design itself need not be parsed.</summary>
/// <param name="folder">Subfolder of the saves.</param>
/// <param name="ending">Extension of the summaries. Their names are otherwise those of the design files.</param>
internal sealed class SummaryFiles<T>(string folder, string ending) where T : class
{
    /// <summary>Reads the summary of a design. Null if it does not exist, or cannot be read.</summary>
    public T? Read(string designPath)
    {
        try
        {
            string path = PathOf(designPath);
            return File.Exists(path) ? Yaml.Read<T>(File.ReadAllBytes(path)) : null;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    public void Write(string designPath, T content)
    {
        try
        {
            Directory.CreateDirectory(Path.Combine(GamePaths.Saves, folder));
            SafeFile.Overwrite(PathOf(designPath), System.Text.Encoding.UTF8.GetBytes(Yaml.Write(content)));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // This is no error: without the summary, the next start parses the whole design.
            GameLog.Info(LogModule.DIY, $"The summary of {designPath} cannot be written: {e.Message}");
        }
    }

    public void Delete(string designPath) => IOHelper.SafeDelete(PathOf(designPath));

    private string PathOf(string designPath) => Path.Combine(GamePaths.Saves, folder, Path.GetFileNameWithoutExtension(designPath) + ending);
}
