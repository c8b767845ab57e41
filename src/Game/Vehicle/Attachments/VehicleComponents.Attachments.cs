using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

// Attachments of the vehicle by their type.
public sealed partial class VehicleComponents
{
    private readonly Dictionary<Type, AbstractVehicleAttachment> _attachmentCache = [];

    /// <summary>Raised when attachments were added or removed.</summary>
    [NotForLua]
    public StableEvent OnAttachmentsChanged { get; } = new();

    /// <summary>In the order of the model's list, followed by those on decorations.</summary>
    public List<AbstractVehicleAttachment> attachments = [];

    /// <summary>All attachments of a type, in a new list.</summary>
    public List<T> GetAttachments<T>() where T : AbstractVehicleAttachment => [.. attachments.OfType<T>()];

    /// <summary>The first attachment of a type.</summary>
    public bool TryGetAttachment<T>([NotNullWhen(true)] out T? attachment) where T : AbstractVehicleAttachment
    {
        attachment = _attachmentCache.GetValueOrDefault(typeof(T)) as T ?? attachments.OfType<T>().FirstOrDefault();
        if (attachment is not null)
            _attachmentCache[typeof(T)] = attachment;
        return attachment is not null;
    }

    /// <summary>Call this after changing <see cref="attachments"/>.</summary>
    public void NotifyAttachmentsChanged()
    {
        _attachmentCache.Clear();
        OnAttachmentsChanged.Invoke();
    }
}
