import type { Component } from 'vue'
import AmountInput from './fields/AmountInput.vue'
import CalcFormula from './fields/CalcFormula.vue'
import DateTime from './fields/DateTime.vue'
import DateTimeRange from './fields/DateTimeRange.vue'
import DeptPicker from './fields/DeptPicker.vue'
import Description from './fields/Description.vue'
import FileUpload from './fields/FileUpload.vue'
import ImageUpload from './fields/ImageUpload.vue'
import LocationField from './fields/Location.vue'
import MultipleSelect from './fields/MultipleSelect.vue'
import NumberInput from './fields/NumberInput.vue'
import OuterForm from './fields/OuterForm.vue'
import ProcessIndex from './fields/ProcessIndex.vue'
import Provinces from './fields/Provinces.vue'
import Score from './fields/Score.vue'
import SelectInput from './fields/SelectInput.vue'
import SelectPlus from './fields/SelectPlus.vue'
import SignPanel from './fields/SignPanel.vue'
import TableList from './fields/TableList.vue'
import TextareaInput from './fields/TextareaInput.vue'
import TextInput from './fields/TextInput.vue'
import TimePicker from './fields/TimePicker.vue'
import TimeRangePicker from './fields/TimeRangePicker.vue'
import UserPicker from './fields/UserPicker.vue'
import WebIframe from './fields/WebIframe.vue'

/** The keys are the names in the definitions of forms. */
export const fieldTypes: Record<string, Component> = {
  AmountInput, CalcFormula, DateTime, DateTimeRange, DeptPicker, Description, FileUpload, ImageUpload, Location: LocationField,
  MultipleSelect, NumberInput, OuterForm, ProcessIndex, Provinces, Score, SelectInput, SelectPlus, SignPanel, TableList, TextareaInput,
  TextInput, TimePicker, TimeRangePicker, UserPicker, WebIframe,
}
