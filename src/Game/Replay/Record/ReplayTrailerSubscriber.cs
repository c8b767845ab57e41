/*
 * Publishes a record each time one trailer is attached or detached. The constructor subscribes to
 * both events of the trailer, and the owner must call Dispose to end this.
 */
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Records when a trailer is dropped and taken up again.</summary>
public sealed class ReplayTrailerSubscriber : IDisposable
{
    private readonly ReplayRecordManager _manager;
    private readonly int _entityId, _trailerId;
    private readonly DIYTrailerComponent _trailer;

    public ReplayTrailerSubscriber(ReplayRecordManager manager, int entityId, int trailerId, DIYTrailerComponent trailer)
    {
        (_manager, _entityId, _trailerId, _trailer) = (manager, entityId, trailerId, trailer);
        trailer.OnReAttach += OnReAttach;
        trailer.OnDeAttach += OnDeAttach;
    }

    /// <summary>
    /// Until this runs, the trailer's events keep this object referenced and go on publishing.
    /// </summary>
    public void Dispose()
    {
        _trailer.OnReAttach -= OnReAttach;
        _trailer.OnDeAttach -= OnDeAttach;
    }

    private void OnReAttach() => Publish(isAttached: true);

    private void OnDeAttach() => Publish(isAttached: false);

    /// <summary>
    /// The list holds just this trailer's id.
    /// </summary>
    private void Publish(bool isAttached) => _manager.Publish(ReplayMsgType.ReplayMsgTypeTrailerEvent,
        new ReplayTrailerEvent { EntityId = _entityId, IsAttached = isAttached, TrailerIds = [_trailerId] });
}
