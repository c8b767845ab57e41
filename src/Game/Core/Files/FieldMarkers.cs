namespace CustomAttributes;

// Attributes that tell inspectors and authoring tools how to treat the fields of content records.

/// <summary>Hides the field in the inspector of the map workshop.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class RuntimeInspectorHiddenAttribute : Attribute;

/// <summary>Marks a field that contains the path of a node. A tool may add this node to the model, with the given name.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class SceneNodeCreateAttribute(string sceneNodeName) : Attribute
{
    public string SceneNodeName => sceneNodeName;
}

/// <summary>Marks a field that contains the path of an existing node of the model.</summary>
/// <param name="isFullPath">Whether the path is relative to the model's root. If false, it is relative to the node of the field above.</param>
[AttributeUsage(AttributeTargets.Field)]
public sealed class SceneNodePickAttribute(bool isFullPath = true) : Attribute
{
    public bool IsFullPath => isFullPath;
}

/// <summary>Lets tools create a new record for a reference to this class.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ObjectCreationAttribute(Type valueType) : Attribute
{
    public Type ValueType => valueType;
}

/// <summary>The slider range of the field in the inspector of the map workshop.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class RuntimeInspectorRangeAttribute(float lowest, float highest) : Attribute
{
    public float Lowest => lowest;
    public float Highest => highest;
}
