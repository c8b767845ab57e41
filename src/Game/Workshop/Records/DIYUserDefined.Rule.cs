using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.Data;

public sealed partial class DIYUserDefined
{
    /// <summary>A part of a design: to what it is attached, and what the player has changed about it.</summary>
    [LuaApi(Name = "DIYRule", CanCreate = true)]
    public sealed class Rule
    {
        public string ruleGuid = "";

        /// <summary>GUID of the part.</summary>
        public string itemGuid = "";

        /// <summary>Whether this is marked as the main part of its kind.</summary>
        public bool isMain;

        /// <summary>GUID of the rule whose part this one is attached to; empty if there is none.</summary>
        public string parentRuleGuid = "";
        public int targetSlotIndex;
        public SerializeVector3 scaleSize = SerializeVector3.One;

        /// <summary>Offset from the slot, in metres.</summary>
        public SerializeVector3 deltaPos;

        /// <summary>Rotation relative to the slot, in degrees.</summary>
        public SerializeVector3 localEulerAngles;

        /// <summary>Empty as long as nothing has been changed.</summary>
        public string customPropertiesJson = "";

        [NotStored] private DIYUserCustomizeBaseProperty? _properties;

        /// <summary>Binary data of the part, such as a mesh. Copies of the part share the array, so it is never changed in place.</summary>
        [NotStored] private byte[]? _customBuffers;

        /// <summary>The player's values. False if the part is untouched or not installed, or if it has another type of record.</summary>
        public bool GetCustomProperties<T>([NotNullWhen(true)] out T? properties) where T : class
        {
            properties = null;
            if (_properties is null && (string.IsNullOrEmpty(customPropertiesJson) || (_properties = ReadProperties()) is null))
                return false;

            properties = _properties as T;
            if (properties is null)
                GameLog.Error(LogModule.DIY, $"Failed to get custom properties from type {_properties.GetType().Name} due to it is no {typeof(T).Name} at {Environment.StackTrace}");
            return properties is not null;
        }

        public void SetCustomProperties(DIYUserCustomizeBaseProperty properties)
        {
            customPropertiesJson = RecordJson.Designs.Write(properties);
            _properties = properties;
        }

        /// <summary>Changes the values that the rule holds already. A text that does not fit throws, and changes nothing.</summary>
        public void SetCustomProperties(string json)
        {
            if (_properties is not { } properties)
                throw new InvalidOperationException("the part has no values yet that a text could change");

            if (DIYDataManager.Instance.GetData(itemGuid)?.CreateDefaultProperty() is { } trial)
                RecordJson.Designs.Fill(trial, json);
            RecordJson.Designs.Fill(properties, json);
            customPropertiesJson = json;
        }

        /// <summary>Copies the stored values into a record, and sets the ranges of its values.</summary>
        public void ApplyProperty(DIYUserCustomizeBaseProperty property)
        {
            RecordJson.Designs.Fill(property, customPropertiesJson);
            property.SetPropertyInfos();
        }

        /// <summary>The player's own name for the part; empty if there is none.</summary>
        public string GetName() => GetCustomProperties(out DIYUserCustomizeBaseProperty? properties) ? properties.name.GetValue() : "";

        public string GetDisplayName() =>
            GetName() is { Length: > 0 } name ? name : DIYDataManager.Instance.GetData(itemGuid)?.GetDisplayNameWithType() ?? "";

        public Rule GetDeepCopied() => Clone();

        public Rule Clone()
        {
            var copy = (Rule)MemberwiseClone();
            copy._properties = null;
            return copy;
        }

        /// <summary>Copies everything from another rule. Both then share the same custom buffer.</summary>
        public void ApplyRule(Rule other)
        {
            ruleGuid = other.ruleGuid;
            itemGuid = other.itemGuid;
            isMain = other.isMain;
            parentRuleGuid = other.parentRuleGuid;
            targetSlotIndex = other.targetSlotIndex;
            scaleSize = other.scaleSize;
            deltaPos = other.deltaPos;
            localEulerAngles = other.localEulerAngles;
            customPropertiesJson = other.customPropertiesJson;
            _customBuffers = other._customBuffers;
            _properties = null;
        }

        public bool TryGetCustomBuffer([NotNullWhen(true)] out byte[]? buffer)
        {
            buffer = _customBuffers;
            return buffer is not null;
        }

        public void SetCustomBuffer(byte[]? buffer)
        {
            // If the content is equal, keep the old array, since it is the key under which meshes are cached.
            if (buffer is null || _customBuffers is null || !_customBuffers.AsSpan().SequenceEqual(buffer))
                _customBuffers = buffer;
        }

        /// <summary>Reads the player's values. Null if the part is not installed.</summary>
        private DIYUserCustomizeBaseProperty? ReadProperties()
        {
            if (DIYDataManager.Instance.GetData(itemGuid)?.CreateDefaultProperty() is not { } properties)
                return null;

            int ownHp = properties.HP.GetValue();
            try
            {
                if (FitsControls(properties))
                    ApplyProperty(properties);
                else
                    GameLog.Error(LogModule.DIY, "The parameter count has been changed");
            }
            catch (BadDataException e)
            {
                GameLog.Error(LogModule.DIY, "Rule property serialization exception :", e);
            }

            // Older files store the same default HP for every part. Use the part's own.
            if (!properties.HP.isEnabled)
                properties.HP.SetValue(ownHp);
            return properties;
        }

        /// <summary>
        /// False if the number of controls of a deformable mesh has changed. Values are
        /// stored by index, so the old ones would belong to other controls.
        /// </summary>
        private bool FitsControls(DIYUserCustomizeBaseProperty properties)
        {
            if (properties is not DIYUserCustomizeProceduralMeshProperty { properties.Count: var controls })
                return true;

            var stored = new DIYUserCustomizeProceduralMeshProperty();
            RecordJson.Designs.Fill(stored, customPropertiesJson);
            return stored.properties.Count == controls;
        }
    }
}
