namespace Vantrel.Core.AssetSystem;

public sealed class DirectoryPackageFile(FileInfo file, string relativePath) : IPackageFile
{
    public string Name => file.Name;
    public string RelativePath => relativePath;

    public long Length
    {
        get
        {
            file.Refresh();
            return file.Exists ? file.Length : 0;
        }
    }

    public bool Exists => File.Exists(file.FullName);

    public string GetReadPath() => file.FullName;

    public Task<byte[]> ReadAllBytesAsync() => Work.Run(() => File.ReadAllBytes(file.FullName), $"reading {Name}");

    public Stream OpenRead() => new FileStream(file.FullName, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete);
}
