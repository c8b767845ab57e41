using System.Buffers.Binary;

namespace Vantrel.Core;

// Resuming an interrupted download. The file has its full size from the start, and a sidecar file lists the finished pieces. A file without
// a sidecar looks complete.
public sealed partial class SegmentState
{
    private const int SidecarHeaderSize = 21;

    private static readonly byte[] SidecarMagic = [(byte)'O', (byte)'S', (byte)'E', (byte)'G', 1];

    private readonly Lock _sidecarGate = new();

    /// <summary>
    /// Sequence numbers of the newest sidecar image made, and of the newest one written: an older image never replaces a newer one.
    /// </summary>
    private long _sidecarSeq, _sidecarWritten;

    private bool HasFullSizeFile => new FileInfo(path) is { Exists: true, Length: var length } && length == total;

    /// <summary>Whether the disk has space for the whole file. A resumed file has its space already.</summary>
    public bool HasRoom => HasFullSizeFile || PlayerDisk.Fits(new FileInfo(path).DirectoryName!, total);

    /// <summary>Resumes the last run, or creates a new file.</summary>
    public async Task PrepareAsync(CancellationToken token)
    {
        bool isResumed = pieceHashes is null ? TryResumeFromSidecar() : await TryResumeFromPieceHashesAsync(token).ConfigureAwait(false);
        if (!isResumed)
            Fresh();

        lock (_gate)
        {
            if (isResumed && pieceHashes is not null)
                WriteSidecar(BuildSidecarLocked(), ++_sidecarSeq, required: true);
            _doneBytes = Enumerable.Range(0, pieceCount).Where(piece => _done[piece]).Sum(PieceLength);
        }
    }

    /// <summary>Deletes the sidecar file when the download is complete.</summary>
    public void Complete() => DeleteQuietly(sidecarPath);

    /// <summary>
    /// Deletes a useless file. The sidecar is deleted last, and stays if the file cannot be deleted: without it the damaged file would
    /// count as complete.
    /// </summary>
    public void Discard()
    {
        if (DeleteQuietly(path))
            DeleteQuietly(sidecarPath);
        else
            Forget(required: false);
    }

    internal byte[] BuildSidecarLocked()
    {
        byte[] image = new byte[SidecarHeaderSize + (pieceCount + 7) / 8];
        SidecarMagic.CopyTo(image, 0);
        BinaryPrimitives.WriteInt64LittleEndian(image.AsSpan(5), total);
        BinaryPrimitives.WriteInt32LittleEndian(image.AsSpan(13), pieceSize);
        BinaryPrimitives.WriteInt32LittleEndian(image.AsSpan(17), pieceCount);
        for (int piece = 0; piece < pieceCount; piece++)
        {
            if (_done[piece])
                image[SidecarHeaderSize + piece / 8] |= (byte)(1 << piece % 8);
        }

        return image;
    }

    /// <param name="required">Whether a failure ends the transfer. If false, it is only logged.</param>
    internal void WriteSidecar(byte[] bytes, long seq, bool required)
    {
        lock (_sidecarGate)
        {
            if (_sidecarWritten >= seq)
                return;

            try
            {
                File.WriteAllBytes(sidecarPath, bytes);
                _sidecarWritten = seq;
            }
            catch (Exception e) when (!required && e is IOException or UnauthorizedAccessException)
            {
                GameLog.Error(LogModule.Network, $"Failed to write {sidecarPath}: {e.Message}");
            }
        }
    }

    private static bool DeleteQuietly(string file)
    {
        try
        {
            RetryingFile.Delete(file);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Network, $"Failed to delete {file}: {e.Message}");
            return false;
        }
    }

    private bool TryResumeFromSidecar()
    {
        byte[] image;
        try
        {
            if (!HasFullSizeFile || new FileInfo(sidecarPath) is not { Exists: true, Length: var length } || length != SidecarHeaderSize + (pieceCount + 7) / 8)
                return false;

            image = File.ReadAllBytes(sidecarPath);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return false;
        }

        if (!image.AsSpan().StartsWith(BuildSidecarLocked().AsSpan(0, SidecarHeaderSize)))
            return false;

        for (int piece = 0; piece < pieceCount; piece++)
            _done[piece] = (image[SidecarHeaderSize + piece / 8] >> piece % 8 & 1) == 1;
        return true;
    }

    private async Task<bool> TryResumeFromPieceHashesAsync(CancellationToken token)
    {
        if (!HasFullSizeFile)
            return false;

        await using FileStream stream = SegmentHash.OpenForRead(path);
        for (int piece = 0; piece < pieceCount; piece++)
            _done[piece] = await SegmentHash.ComputeAsync(stream, (long)pieceSize * piece, PieceLength(piece), token).ConfigureAwait(false) == pieceHashes![piece];
        return true;
    }

    // Write the sidecar first, or a crash in between would leave a file that looks complete.
    private void Fresh()
    {
        Forget(required: true);
        using var file = new FileStream(path, new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write, Share = FileShare.None, PreallocationSize = total });
        file.SetLength(total);
    }

    private void Forget(bool required)
    {
        lock (_gate)
        {
            Array.Clear(_done);
            WriteSidecar(BuildSidecarLocked(), ++_sidecarSeq, required);
        }
    }
}
