namespace CustomAttributes;

// What inspectors and authoring tools know about the fields of content records.

/// <summary>The inspector of the map workshop leaves the field out.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class RuntimeInspectorHiddenAttribute : Attribute;

/// <summary>The field is the path of a node that a tool may add to the model, under this name.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class SceneNodeCreateAttribute(string sceneNodeName) : Attribute
{
    public string SceneNodeName => sceneNodeName;
}

/// <summary>The field names a node that the model has.</summary>
/// <param name="isFullPath">From the model's root; otherwise from the node before it.</param>
[AttributeUsage(AttributeTargets.Field)]
public sealed class SceneNodePickAttribute(bool isFullPath = true) : Attribute
{
    public bool IsFullPath => isFullPath;
}

/// <summary>Tools offer to make a new record where one of this class is wanted.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ObjectCreationAttribute(Type valueType) : Attribute
{
    public Type ValueType => valueType;
}

/// <summary>The inspector of the map workshop lets the player choose between these two values.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class RuntimeInspectorRangeAttribute(float lowest, float highest) : Attribute
{
    public float Lowest => lowest;
    public float Highest => highest;
}
