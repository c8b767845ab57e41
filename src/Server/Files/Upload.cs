namespace Vantrel.Server;

public static class Upload
{
    private const int LongestText = 4 << 20;

    /// <summary>A text out of an archive. Throws <see cref="BadDataException"/> for one that would fill the memory.</summary>
    public static string ReadText(string path) =>
        new FileInfo(path).Length <= LongestText ? File.ReadAllText(path) : throw new BadDataException($"its {Path.GetFileName(path)} has more than {LongestText >> 20} MB");

    /// <summary>For what is looked at before it is kept.</summary>
    public static string Folder(ServerSettings server) => Path.Combine(server.Data, "tmp");

    /// <summary>Removes what a server has left there that was ended in the middle of its work.</summary>
    public static void Clear(ServerSettings server)
    {
        if (Directory.Exists(Folder(server)))
            Directory.Delete(Folder(server), recursive: true);
    }

    /// <summary>Puts an uploaded file where archives can be opened and changed, for as long as the work takes.</summary>
    public static async Task<T> UseAsync<T>(IFormFile file, ServerSettings server, Func<string, Task<T>> work)
    {
        string folder = Folder(server), path = Path.Combine(folder, Tickets.RandomWord());
        Directory.CreateDirectory(folder);
        try
        {
            await using (FileStream copy = File.Create(path))
                await file.CopyToAsync(copy);
            return await work(path);
        }
        finally
        {
            File.Delete(path);
        }
    }
}
