using System.Buffers;
using System.IO.Hashing;

namespace Vantrel.Core;

/// <summary>Hashes files in pieces, no faster than the throttle allows.</summary>
public static class SegmentHash
{
    public const int ChunkSize = 1048576;

    /// <summary>Opens a file for reading. Other streams may read and write it at the same time.</summary>
    public static FileStream OpenForRead(string path) => new(path, new FileStreamOptions
    {
        Access = FileAccess.Read,
        Mode = FileMode.Open,
        Share = FileShare.ReadWrite | FileShare.Delete,
        BufferSize = ChunkSize,
        Options = FileOptions.Asynchronous | FileOptions.SequentialScan
    });

    /// <summary>The xxHash32 of a range of the file. A file that ends within the range is hashed up to its end.</summary>
    public static async Task<uint> ComputeAsync(Stream stream, long start, long length, CancellationToken token)
    {
        var hash = new XxHash32();
        byte[] buffer = ArrayPool<byte>.Shared.Rent(ChunkSize);
        try
        {
            stream.Seek(start, SeekOrigin.Begin);
            for (long remaining = length; remaining > 0;)
            {
                token.ThrowIfCancellationRequested();
                int want = (int)Math.Min(ChunkSize, remaining);
                await DownloadThrottle.Verify.AcquireAsync(want, token).ConfigureAwait(false);
                int filled = await stream.ReadAtLeastAsync(buffer.AsMemory(0, want), want, throwOnEndOfStream: false, token).ConfigureAwait(false);
                if (filled == 0)
                    break;

                hash.Append(buffer.AsSpan(0, filled));
                remaining -= filled;
            }
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(buffer);
        }

        return hash.GetCurrentHashAsUInt32();
    }

    public static async Task<bool> VerifyFileAsync(string path, HashVerify hashVerify, CancellationToken token)
    {
        await using FileStream stream = OpenForRead(path);
        return await ComputeAsync(stream, 0, stream.Length, token).ConfigureAwait(false) == hashVerify.ExpectedXxHash32;
    }
}
