namespace Vantrel.Core.AssetSystem;

public sealed class DirectoryPackageFile(FileInfo file, string relativePath) : IPackageFile
{
    public FileInfo FileInfo => file;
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

    public Task<byte[]> ReadAllBytesAsync(CancellationToken ct = default) => Work.Run(ReadAll, $"reading {Name}").WaitAsync(ct);

    public Stream OpenRead() => new FileStream(file.FullName, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete);

    private byte[] ReadAll() => Length <= Wire.MaxRecordLength ? File.ReadAllBytes(file.FullName) : throw new BadDataException($"it is larger than {Wire.MaxRecordLength >> 20} MB");
}
