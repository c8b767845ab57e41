namespace Vantrel.Server;

public static class Upload
{
    /// <summary>Puts an uploaded file where archives can be opened and changed, for as long as the work takes.</summary>
    public static async Task<T> UseAsync<T>(IFormFile file, ServerSettings server, Func<string, Task<T>> work)
    {
        string folder = Path.Combine(server.Data, "tmp"), path = Path.Combine(folder, Tickets.RandomWord());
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
