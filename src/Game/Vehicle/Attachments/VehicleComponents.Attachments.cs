using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

// The attachments of the vehicle, found by their kind.
public sealed partial class VehicleComponents
{
    private readonly Dictionary<Type, AbstractVehicleAttachment> _attachmentCache = [];

    /// <summary>Attachments came or went.</summary>
    [NotForLua]
    public StableEvent OnAttachmentsChanged { get; } = new();

    /// <summary>In the order of the model's list.</summary>
    public List<AbstractVehicleAttachment> attachments = [];

    /// <summary>All of a kind, in a list of the caller's own.</summary>
    public List<T> GetAttachments<T>() where T : AbstractVehicleAttachment => [.. attachments.OfType<T>()];

    /// <summary>The first of a kind.</summary>
    public bool TryGetAttachment<T>([NotNullWhen(true)] out T? attachment) where T : AbstractVehicleAttachment
    {
        attachment = _attachmentCache.GetValueOrDefault(typeof(T)) as T ?? attachments.OfType<T>().FirstOrDefault();
        if (attachment is not null)
            _attachmentCache[typeof(T)] = attachment;
        return attachment is not null;
    }

    /// <summary>Whoever changes the list says so.</summary>
    public void NotifyAttachmentsChanged()
    {
        _attachmentCache.Clear();
        OnAttachmentsChanged.Invoke();
    }
}
