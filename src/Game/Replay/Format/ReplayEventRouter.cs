using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Who applies which record: one handler while the replay plays, and maybe one while it seeks.</summary>
public sealed class ReplayEventRouter
{
    private readonly Dictionary<ReplayMsgType, Route> _routes = [];

    /// <summary>For records that only show something: seeking passes them over.</summary>
    public void RegisterPlayback<T>(ReplayMsgType type, Action<T> playback) where T : WireRecord, new() =>
        _routes.Add(type, new Route(Decoding(playback), null));

    /// <summary>For records of a state, which a seek has to apply as well.</summary>
    public void RegisterState<T>(ReplayMsgType type, Action<T> handler) where T : WireRecord, new() => Register(type, handler, handler);

    public void Register<T>(ReplayMsgType type, Action<T> playback, Action<T> seek) where T : WireRecord, new() =>
        _routes.Add(type, new Route(Decoding(playback), Decoding(seek)));

    /// <summary>False if nobody takes such records. What the handler throws, and a damaged record, are the caller's to catch.</summary>
    public bool TryHandlePlayback(ReplayMsgType type, ReplayEnvelope envelope) => TryHandle(_routes.GetValueOrDefault(type)?.Playback, envelope);

    /// <summary>As <see cref="TryHandlePlayback"/>.</summary>
    public bool TryHandleSeek(ReplayMsgType type, ReplayEnvelope envelope) => TryHandle(_routes.GetValueOrDefault(type)?.Seek, envelope);

    private static bool TryHandle(Action<ReplayEnvelope>? handler, ReplayEnvelope envelope)
    {
        handler?.Invoke(envelope);
        return handler is not null;
    }

    private static Action<ReplayEnvelope> Decoding<T>(Action<T> handler) where T : WireRecord, new() =>
        envelope => handler(ReplayFileFormat.DecodeBody<T>(envelope));

    private sealed record Route(Action<ReplayEnvelope>? Playback, Action<ReplayEnvelope>? Seek);
}
