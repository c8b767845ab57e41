using System.IO.Hashing;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>
/// Disk cache of linked programs. The key is a hash of their sources, the GPU and its driver. A program that no longer fits is refused by
/// the driver and compiled again.
/// </summary>
internal sealed unsafe class GlProgramCache
{
    // Length of a file's header: the driver's number for the binary format, and a checksum, since not every driver checks the data that it
    // is given.
    private const int HeaderBytes = sizeof(int) + sizeof(ulong);
    private const int HashBytes = 16, MaxFileBytes = 16 << 20;

    // A program that was not used for the first time span is probably obsolete. Use renews its date, at most once a week.
    private static readonly TimeSpan Kept = TimeSpan.FromDays(120), RenewedEvery = TimeSpan.FromDays(7);

    private readonly GL _gl;
    private readonly string _folder;
    private readonly string _driver;

    private GlProgramCache(GL gl, string folder, DeviceLimits limits)
    {
        _gl = gl;
        _folder = folder;
        _driver = limits.Renderer + limits.Version;
        Work.Run(DeleteOld, "deleting old shader programs").Forget("Deleting old shader programs");
    }

    /// <summary>Returns null without a folder, or if the driver has no binary format.</summary>
    public static GlProgramCache? Open(GL gl, string? folder, DeviceLimits limits) =>
        folder is not null && gl.GetInteger(GLEnum.NumProgramBinaryFormats) > 0 ? new GlProgramCache(gl, folder, limits) : null;

    public string KeyOf(string vertex, string fragment)
    {
        var hash = new XxHash128();
        hash.Append(MemoryMarshal.AsBytes(_driver.AsSpan()));
        hash.Append(MemoryMarshal.AsBytes(vertex.AsSpan()));
        hash.Append(MemoryMarshal.AsBytes(fragment.AsSpan()));
        return Convert.ToHexString(hash.GetCurrentHash());
    }

    public bool TryLoad(string key, uint program)
    {
        var file = new FileInfo(Path.Combine(_folder, key));
        if (!file.Exists || file.Length is <= HeaderBytes or > MaxFileBytes)
            return false;

        byte[] content;
        try
        {
            content = File.ReadAllBytes(file.FullName);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return false;
        }

        if (BitConverter.ToUInt64(content, sizeof(int)) != XxHash64.HashToUInt64(content.AsSpan(HeaderBytes)))
            return false;

        fixed (byte* data = content)
            _gl.ProgramBinary(program, *(GLEnum*)data, data + HeaderBytes, (uint)(content.Length - HeaderBytes));
        _gl.GetProgram(program, ProgramPropertyARB.LinkStatus, out int isGood);
        if (DateTime.UtcNow - file.LastWriteTimeUtc > RenewedEvery)
            Try("The age of a shader program cannot be renewed", () => file.LastWriteTimeUtc = DateTime.UtcNow);
        return isGood != 0;
    }

    public void Save(string key, uint program)
    {
        _gl.GetProgram(program, ProgramPropertyARB.ProgramBinaryLength, out int length);
        if (length <= 0)
            return;

        byte[] content = new byte[HeaderBytes + length];
        fixed (byte* data = content)
        {
            uint written;
            _gl.GetProgramBinary(program, (uint)length, &written, (GLEnum*)data, data + HeaderBytes);
        }

        BitConverter.TryWriteBytes(content.AsSpan(sizeof(int)), XxHash64.HashToUInt64(content.AsSpan(HeaderBytes)));

        Work.Run(() => Write(key, content), "keeping shader programs").Forget("Keeping a shader program");
    }

    /// <summary>A half-written file does no harm: its checksum is wrong, and it is written again.</summary>
    private void Write(string key, byte[] content) => Try("A shader program cannot be kept for the next start", () =>
    {
        Directory.CreateDirectory(_folder);
        File.WriteAllBytes(Path.Combine(_folder, key), content);
    });

    private void DeleteOld() => Try("Old shader programs cannot be deleted", () =>
    {
        // The folder also holds the game's own shader files if the game was unpacked there. These must stay.
        var folder = new DirectoryInfo(_folder);
        foreach (FileInfo file in folder.Exists ? folder.GetFiles() : [])
        {
            if (IsKey(file.Name) && DateTime.UtcNow - file.LastWriteTimeUtc > Kept)
                file.Delete();
        }
    });

    private static bool IsKey(string name) => name.Length == 2 * HashBytes && name.All(char.IsAsciiHexDigitUpper);

    private static void Try(string failure, Action work)
    {
        try
        {
            work();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"{failure}: {e.Message}");
        }
    }
}
